/*
 * Shows the text drawn from an unknown error as selectable detail, above a button that calls
 * `retry`.
 */
import { errorMessage } from '@/core/errors/error-message'
import { AppButton } from '@/ui/kit/app-button'
import { NoticePage } from '@/ui/kit/notice-page'

export function ErrorScreen({ error, retry }: { error: unknown; retry(): void }) {
  return (
    <NoticePage title="Something went wrong" detail={errorMessage(error)}>
      <AppButton label="Retry" onPress={retry} />
    </NoticePage>
  )
}
