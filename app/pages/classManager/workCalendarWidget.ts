import { widgetSnapshot } from '@model/books/classManager/figures'
import { widgetFeed } from '@/utils/widgetFeed'

export const workCalendarWidget = widgetFeed('WorkCalendarWidget', 'syncWorkCalendarData', widgetSnapshot, {
  android: 'Calendarlibrary',
  warnings: { sync: '同步排班桌面组件失败:', refresh: '刷新排班桌面组件失败:' },
})
