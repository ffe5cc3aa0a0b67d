/*
 * Puts the shared file rules over Node's disk calls, with the data directory looked up when
 * needed.
 */
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { FileSystem } from './file-system'
import { nodeFileDriver } from './node-driver.node'
import type { FileSystemPort } from './types'

export const files: FileSystemPort = new FileSystem(nodeFileDriver(dataDirectory))
