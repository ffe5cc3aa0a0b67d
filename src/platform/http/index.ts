import { fetch as streamingFetch } from 'expo/fetch'
import { createHttp } from './client'
import type { Transport } from './types'

const transport: Transport = ({ url, ...exchange }) =>
  streamingFetch(url, { ...exchange, redirect: 'manual', credentials: 'omit' })

export const http = createHttp(transport)
