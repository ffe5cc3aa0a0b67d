/*
 * Puts the shared redirect handling on top of Node's transport.
 */
import { createHttp } from './client'
import { createNodeTransport } from './transport.node'

export const http = createHttp(createNodeTransport())
