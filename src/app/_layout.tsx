/*
 * Wraps the app in the root layout and puts the probes' host inside, which stays empty unless
 * probes were asked for.
 */
import { ProbeHost } from '@/diagnostics/probes/probe-host'
import { RootLayout } from '@/ui/shell/root-layout'

export { ErrorScreen as ErrorBoundary } from '@/ui/shell/error-screen'

export default function Layout() {
  return (
    <RootLayout>
      <ProbeHost />
    </RootLayout>
  )
}
