import { lazy, Suspense } from 'react'

const ProbeStage = lazy(() => import('./probe-stage'))

/**
 * Loads the probes where a test driver asked for them before the app began; no address or link can. They import
 * every port, so the phone bundles also hold the forms that no screen uses yet.
 */
export function ProbeHost() {
  if (!('nimbrelWantsProbes' in globalThis)) return null
  return (
    <Suspense>
      <ProbeStage />
    </Suspense>
  )
}
