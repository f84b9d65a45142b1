import type { WidgetPort } from './widgetPort'

/** Only iPhones have one: browsers and Android show nothing. */
export const widget: WidgetPort | null = null
