/*
 * Shares one queue under two names, for those who ask and for what draws.
 */
import type { Readable } from '@/core/async'
import { DialogQueue } from './dialog-queue'
import type { DialogsPort, OpenDialog } from './types'

const queue = new DialogQueue()

export const dialogs: DialogsPort = queue
export const dialogToDraw: Readable<OpenDialog | null> = queue
