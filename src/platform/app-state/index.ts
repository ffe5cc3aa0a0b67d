/*
 * Reads the foreground state from React Native; a state other than `active`, such as `inactive` on
 * iOS, counts as background.
 */
import { AppState } from 'react-native'
import type { AppStateSource } from './types'

export const appState = {
  getCurrent: () => AppState.currentState === 'active',
  subscribe(listener) {
    const subscription = AppState.addEventListener('change', (state) => listener(state === 'active'))
    return () => subscription.remove()
  },
} satisfies AppStateSource
