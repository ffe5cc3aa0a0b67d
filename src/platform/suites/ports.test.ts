/*
 * Runs every case of the port suites under Vitest, with a block for each port and a test for each
 * case; they share one React root and one set of surroundings.
 */
import { act, createElement, Fragment, type ReactNode } from 'react'
import { createRoot } from 'test-renderer'
import { describe, test } from 'vitest'
import { portSuites } from './index'
import { nodeSurroundings } from './surroundings.node'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
const root = createRoot()
const draw = (content: ReactNode) => act(async () => root.render(createElement(Fragment, null, content)))

describe.each(Object.entries(portSuites(draw)))('%s under Node', (_port, suite) => {
  test.each(Object.entries(suite))('%s', (_name, run) => run(nodeSurroundings))
})
