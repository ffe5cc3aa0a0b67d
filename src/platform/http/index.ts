/*
 * Builds the phone's port on Expo's streaming `fetch`, which is told to leave redirects alone and
 * send no credentials.
 */
import { fetch as streamingFetch } from 'expo/fetch'
import { createHttp } from './client'
import { createNativeTransport } from './native-transport'

export const http = createHttp(
  createNativeTransport((url, init) => streamingFetch(url, { ...init, redirect: 'manual', credentials: 'omit' })),
)
