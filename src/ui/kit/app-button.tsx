/*
 * Draws a labelled button in the accent colour of the current scheme. Later style entries win, so
 * a disabled button takes the disabled opacity even over the pressed one.
 */
import { Pressable, StyleSheet, Text } from 'react-native'
import { opacity, radius, size, space, type, useColors } from './tokens'

interface Props {
  label: string
  disabled?: boolean
  onPress(): void
}

/**
 * `onPress` is called through a wrapper, so a handler passed in directly doesn't receive the press
 * event.
 */
export function AppButton({ label, disabled, onPress }: Props) {
  const colors = useColors()
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: colors.accent },
        pressed && { opacity: opacity.pressed },
        disabled && { opacity: opacity.disabled },
      ]}
    >
      <Text style={[type.label, { color: colors.onAccent }]}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: size.touch,
    justifyContent: 'center',
    paddingHorizontal: space.large,
    borderRadius: radius.medium,
  },
})
