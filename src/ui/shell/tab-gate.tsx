/*
 * Decides from the tab lock's phase whether the app is mounted, hidden or replaced by a notice.
 * The buttons only call `tabLock.claim()`; what is shown changes when the lock reports a new phase
 * through the subscription.
 */
import { type ReactNode, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { tabLock } from '@/platform/tab-lock'
import type { TabLockPhase } from '@/platform/tab-lock/types'
import { AppButton } from '@/ui/kit/app-button'
import { NoticePage } from '@/ui/kit/notice-page'
import { useColors } from '@/ui/kit/tokens'

const ELSEWHERE = 'Nimbrel is open in another tab'

/**
 * A phase without an entry is a type error, and `null` means that no notice is shown. The elements
 * are built once, when the module loads, so they can't depend on props or state.
 */
const NOTICES = {
  starting: null,
  held: null,
  'handing-over': <NoticePage title="Moving to the other tab" message="Saving your work first…" />,
  elsewhere: (
    <NoticePage title={ELSEWHERE} message="It runs in one tab at a time, so that nothing gets lost.">
      <AppButton label="Use here" onPress={() => tabLock.claim()} />
    </NoticePage>
  ),
  asking: (
    <NoticePage title={ELSEWHERE} message="Waiting for the other tab to finish…">
      <AppButton label="Use here" disabled onPress={() => tabLock.claim()} />
    </NoticePage>
  ),
  unanswered: (
    <NoticePage title="The other tab isn't answering" message="Close it, and Nimbrel will open here.">
      <AppButton label="Retry" onPress={() => tabLock.claim()} />
    </NoticePage>
  ),
  unsupported: (
    <NoticePage
      title="Nimbrel can't keep your data here"
      message="Open the address that Nimbrel printed when it started, in an up-to-date browser."
    />
  ),
} satisfies Record<TabLockPhase, ReactNode>

/** Shows the app only in the tab that may touch its data. */
export function TabGate({ children }: { children: ReactNode }) {
  // Both functions are passed without their object, so they must not rely on `this`.
  const phase = useSyncExternalStore(tabLock.subscribe, tabLock.getSnapshot)
  const colors = useColors()
  // During a handover the app is out of reach but alive: its screens may still have something to save.
  const handingOver = phase === 'handing-over'
  // 'held' and 'handing-over' render the children in the same View at the same position, so moving
  // between them only swaps its style and keeps the screens' state. Any other phase unmounts them,
  // and that state is lost.
  return (
    <View style={[styles.fill, { backgroundColor: colors.background }]}>
      {(phase === 'held' || handingOver) && <View style={handingOver ? styles.hidden : styles.fill}>{children}</View>}
      {NOTICES[phase]}
    </View>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 }, hidden: { display: 'none' } })
