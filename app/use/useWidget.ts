import { signedInUser } from '@/shell/storage'
import type { WidgetUser } from '@/utils/widgetFeed'
import { useScreen } from './useScreen'

/** For a screen that feeds a home-screen widget. Each time it is shown, the feed is told who is signed in. */
export function useWidget(feed: { updateAuth(user: WidgetUser | undefined): void }) {
  useScreen().onShow(() => feed.updateAuth(signedInUser()))
}
