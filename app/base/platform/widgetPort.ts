/** A task as a widget lists it. */
export type WidgetTask = {
  id: string
  title: string
  /** Of the task that it is a line of. */
  listName: string | null
  /** Its day or time. */
  when: string | null
  isLate: boolean
}

/** What the widget shows of one day. It runs apart from the app, so all words are in it. */
export type WidgetDay = {
  /** The first ones. The late ones come before those of today. */
  tasks: WidgetTask[]
  /** "2 overdue · 3 today". */
  counts: string
  /** Where there is nothing to do. */
  emptyLine: string | null
}

export type WidgetPort = {
  /**
   * Each day from its instant on, so that the widget is right in the morning without the app. With
   * `key`, its "Speak" records at once.
   */
  show(days: { from: Date; day: WidgetDay }[], key: string | null): void
  /** Shows nothing of anybody. */
  clear(): void
}
