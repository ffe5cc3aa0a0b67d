/*
 * Holds the colours, spacing, sizes and text styles that the interface is drawn with. `useColors`
 * picks one of two palettes; the other values are the same in both schemes.
 */
import { type TextStyle, useColorScheme } from 'react-native'

const LIGHT = {
  background: '#faf8f5',
  surface: '#f1ede6',
  text: '#25221e',
  mutedText: '#6a645b',
  accent: '#2f6b62',
  onAccent: '#ffffff',
}

/**
 * Taken from the light palette, so a colour missing from `DARK` is a type error.
 */
export type Colors = typeof LIGHT

const DARK: Colors = {
  background: '#1a1917',
  surface: '#272522',
  text: '#efebe4',
  mutedText: '#a8a197',
  accent: '#84c2b6',
  onAccent: '#10231f',
}

export function useColors(): Colors {
  // Any scheme other than 'dark', null included, gets the light palette.
  return useColorScheme() === 'dark' ? DARK : LIGHT
}

export const space = { small: 8, medium: 16, large: 24 } as const
export const radius = { medium: 12 } as const
export const size = { touch: 44, notice: 400 } as const
export const opacity = { pressed: 0.8, disabled: 0.5 } as const

export const type = {
  title: { fontSize: 20, lineHeight: 28, fontWeight: '600' },
  body: { fontSize: 16, lineHeight: 24 },
  label: { fontSize: 16, lineHeight: 24, fontWeight: '600' },
  detail: { fontSize: 14, lineHeight: 20 },
} as const satisfies Record<string, TextStyle>
