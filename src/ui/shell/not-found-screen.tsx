/*
 * Offers a way out of an unmatched route; `replace` keeps that route out of the back history.
 */
import { router } from 'expo-router'
import { AppButton } from '@/ui/kit/app-button'
import { NoticePage } from '@/ui/kit/notice-page'

export function NotFoundScreen() {
  return (
    <NoticePage title="Page not found">
      <AppButton label="Back to New Chat" onPress={() => router.replace('/')} />
    </NoticePage>
  )
}
