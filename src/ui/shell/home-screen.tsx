/*
 * Shows a fixed title and message, with no actions.
 */
import { NoticePage } from '@/ui/kit/notice-page'

export function HomeScreen() {
  return <NoticePage title="Nimbrel" message="Your conversations stay on this device." />
}
