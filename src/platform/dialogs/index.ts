// biome-ignore lint/style/noRestrictedImports: this is the one place that calls it
import { Alert, Platform } from 'react-native'
import { type Readable, Store } from '@/core/async'
import { appState } from '@/platform/app-state'
import { DialogQueue } from './dialog-queue'
import { showAsAlerts } from './system-alerts'
import type { DialogsPort, OpenDialog } from './types'

const queue = new DialogQueue()
const showAgain = showAsAlerts(queue, (...alert) => Alert.alert(...alert))

// Android drops an alert that is asked for in the background, without a word; all later dialogs would wait for it.
if (Platform.OS === 'android') appState.subscribe((foreground) => foreground && showAgain())

export const dialogs: DialogsPort = queue

/** The system draws the phone's dialogs, so the kit never has one. */
export const dialogToDraw: Readable<OpenDialog | null> = new Store(null)
