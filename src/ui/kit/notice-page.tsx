import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { radius, size, space, type, useColors } from './tokens'

interface Props {
  title: string
  message?: string
  /** Technical words that the user may want to copy. */
  detail?: string
  /** What can be done about it. */
  children?: ReactNode
}

/** A whole page that says one thing. It needs no provider, so it also shows when all else has failed. */
export function NoticePage({ title, message, detail, children }: Props) {
  const colors = useColors()
  return (
    <ScrollView style={{ backgroundColor: colors.background }} contentContainerStyle={styles.page}>
      <View style={styles.words} aria-live="polite">
        <Text role="heading" style={[type.title, styles.centred, { color: colors.text }]}>
          {title}
        </Text>
        {message ? <Text style={[type.body, styles.centred, { color: colors.mutedText }]}>{message}</Text> : null}
        {detail ? (
          <Text
            selectable
            style={[type.detail, styles.detail, { color: colors.text, backgroundColor: colors.surface }]}
          >
            {detail}
          </Text>
        ) : null}
      </View>
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: space.large, gap: space.large },
  words: { width: '100%', maxWidth: size.notice, gap: space.small },
  centred: { textAlign: 'center' },
  detail: { marginTop: space.small, padding: space.medium, borderRadius: radius.medium },
})
