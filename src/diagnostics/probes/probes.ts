/*
 * Gathers the ports and a few actions into one object that a test driver can call from outside.
 * What has to be seen goes through `stage`: a probe sets a scene there, the mounted stage
 * component renders it and then calls its `onDrawn`.
 */
import { createElement, type ReactNode } from 'react'
import { Store } from '@/core/async'
import { files } from '@/platform/files'
import { http } from '@/platform/http'
import { LazyAsyncStorageDriver } from '@/platform/key-value'
import { secrets } from '@/platform/secrets'
import { sqliteConnections } from '@/platform/sqlite'
import { LazyMobileSQLiteDatabase } from '@/platform/sqlite/lazy-database'
import { portSuites } from '@/platform/suites'
import { tabLock } from '@/platform/tab-lock'
import { WebView } from '@/platform/web-view'
import type { WebViewProps } from '@/platform/web-view/types'
import { readLedger, writeLedger } from './ledger'
import { timeRows } from './row-workload'

/** What the probes draw inside the root layout. */
export const stage = new Store<{ content: ReactNode; onDrawn?(): void }>({ content: null })

/**
 * Stays pending while no stage component is mounted, or if another scene takes the place of this
 * one before it is drawn.
 */
const draw = (content: ReactNode) => new Promise<void>((onDrawn) => stage.set({ content, onDrawn }))

function Broken({ message }: { message: string }): never {
  throw new Error(message)
}

/** What flows and benches reach inside the running browser app, as `nimbrelProbes`. */
export const probes = {
  files,
  http,
  secrets,
  tabLock,
  strings: new LazyAsyncStorageDriver(),
  database: (databaseName: string) => new LazyMobileSQLiteDatabase(sqliteConnections, { databaseName }),
  suites: portSuites(draw),
  showWebView: (props: WebViewProps) => draw(createElement(WebView, props)),
  // The error is thrown while rendering, not in this call, so it reaches an error boundary. There
  // is no `onDrawn` to wait for, as this scene never commits.
  breakScreen: (message: string) => stage.set({ content: createElement(Broken, { message }) }),
  mendScreen: () => stage.set({ content: null }),
  readLedger,
  writeLedger,
  timeRows,
}

export type Probes = typeof probes
