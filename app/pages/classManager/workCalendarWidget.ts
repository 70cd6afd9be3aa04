import { widgetSnapshot } from '@model/books/classManager/figures'
import { widgetFeed } from '@/utils/widgetFeed'

export const workCalendarWidget = widgetFeed('WorkCalendarWidget', 'syncWorkCalendarData', widgetSnapshot, { android: 'Calendarlibrary' })
