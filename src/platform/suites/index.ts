/*
 * Gathers the cases of the platform's ports into one record, keyed by port name and then by case
 * name, so that any runner can walk them in the same way. Most suites are ready-made records.
 * Those for files, HTTP and SQLite are built here around the implementation they test, and the web
 * view's around the caller's `draw`, because its cases need something on the screen. Nothing runs
 * here: the caller picks the cases and hands each one its surroundings.
 */
import { appStateSuite } from '@/platform/app-state/suite'
import { clipboardSuite } from '@/platform/clipboard/suite'
import { deviceSuite } from '@/platform/device/suite'
import { dialogsSuite } from '@/platform/dialogs/suite'
import { files } from '@/platform/files'
import { filesSuite } from '@/platform/files/suite'
import { hapticsSuite } from '@/platform/haptics/suite'
import { http } from '@/platform/http'
import { httpSuite } from '@/platform/http/suite'
import { keyValueSuite } from '@/platform/key-value/suite'
import { linksSuite } from '@/platform/links/suite'
import { networkStateSuite } from '@/platform/network-state/suite'
import { pickersSuite } from '@/platform/pickers/suite'
import { secretsSuite } from '@/platform/secrets/suite'
import { sharingSuite } from '@/platform/sharing/suite'
import { sqliteConnections } from '@/platform/sqlite'
import { sqliteSuite } from '@/platform/sqlite/suite'
import { toastsSuite } from '@/platform/toasts/suite'
import { type Draw, webViewSuite } from '@/platform/web-view/suite'
import type { Suite } from './types'

/** Every port's suite, over the forms of the platform that this runs on. */
export function portSuites(draw: Draw): Record<string, Suite> {
  return {
    'app-state': appStateSuite,
    clipboard: clipboardSuite,
    device: deviceSuite,
    dialogs: dialogsSuite,
    files: filesSuite(files),
    haptics: hapticsSuite,
    http: httpSuite(http),
    'key-value': keyValueSuite,
    links: linksSuite,
    'network-state': networkStateSuite,
    pickers: pickersSuite,
    secrets: secretsSuite,
    sharing: sharingSuite,
    sqlite: sqliteSuite(sqliteConnections),
    toasts: toastsSuite,
    'web-view': webViewSuite(draw),
  }
}
