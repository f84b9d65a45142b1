import type { WidgetPort } from './widgetPort'

/** Only available on iPhones. */
export const widget: WidgetPort | null = null
