/*
 * Hands links to the phone's system; a failed question counts as no, and a failed opening becomes
 * `LinkRefusedError` with its cause.
 */
import { Linking } from 'react-native'
import { LinkRefusedError, type LinksPort } from './types'

export const links = {
  canOpen: (url) => Linking.canOpenURL(url).catch(() => false),
  async open(url) {
    await Linking.openURL(url).catch((cause: unknown) => {
      throw new LinkRefusedError({ cause })
    })
  },
} satisfies LinksPort
