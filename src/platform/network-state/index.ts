/*
 * Reduces expo-network's state to one boolean, by the same rule for the current answer and for
 * later changes.
 */
import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network'
import { isNetworkStateOnline, type OnlineSource } from './types'

export const networkState = {
  getCurrent: async () => isNetworkStateOnline(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(isNetworkStateOnline(state)))
    return () => subscription.remove()
  },
} satisfies OnlineSource
