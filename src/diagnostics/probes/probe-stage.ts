/*
 * Publishes the probes as a global and draws the scene that the stage holds.
 */
import { createElement, Fragment, useLayoutEffect, useSyncExternalStore } from 'react'
import { probes, stage } from './probes'

export default function ProbeStage() {
  const scene = useSyncExternalStore(stage.subscribe, stage.getSnapshot)
  useLayoutEffect(() => {
    Object.assign(globalThis, { nimbrelProbes: probes })
    // Runs once the scene is committed, which is what a waiting `draw` resolves on.
    scene.onDrawn?.()
  }, [scene])
  return createElement(Fragment, null, scene.content)
}
