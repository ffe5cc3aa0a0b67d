import { afterAll, describe, test } from 'vitest'
import { portSuites } from '@/platform/suites'
import { BrowserApp } from './browser-app'
import { suiteRunner } from './browser-surroundings'

const app = await BrowserApp.start()
afterAll(() => app[Symbol.asyncDispose]())
const runInBrowser = await suiteRunner(await app.openWithProbes())

// Only the names are read here; the cases that run are the browser build's.
describe.each(Object.entries(portSuites(async () => {})))('%s in the browser', (port, suite) => {
  test.for(Object.keys(suite))('%s', (name) => runInBrowser(port, name))
})
