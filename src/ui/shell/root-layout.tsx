/*
 * Puts the navigation stack inside the gesture root and the tab gate. `children` share the gate
 * with the stack, so both mount and unmount together, while the status bar stays outside and is
 * always rendered.
 */
import { Stack } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import type { ReactNode } from 'react'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useColors } from '@/ui/kit/tokens'
import { TabGate } from './tab-gate'

/** `children` stand beside the screens for as long as the app runs. */
export function RootLayout({ children }: { children?: ReactNode }) {
  const colors = useColors()
  return (
    <GestureHandlerRootView>
      <TabGate>
        <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.background } }} />
        {children}
      </TabGate>
      <StatusBar />
    </GestureHandlerRootView>
  )
}
