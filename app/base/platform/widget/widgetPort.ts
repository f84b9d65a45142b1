export type WidgetTask = {
  id: string
  title: string
  /** For a subtask, the name of the task it belongs to. */
  listName: string | null
  when: string | null
  isLate: boolean
}

/** The texts are ready to be shown, because the widget runs without the app. */
export type WidgetDay = {
  /** The first tasks. Overdue ones come before today's. */
  tasks: WidgetTask[]
  /** "2 overdue · 3 today". */
  counts: string
  emptyLine: string | null
}

export type WidgetPort = {
  /**
   * Sets the content for several days. The widget switches at each `from` time, so it is correct in
   * the morning even if the app isn't opened. `key` is a secret in the link of the widget's "Speak"
   * button. It lets the app start recording without asking first.
   */
  show(days: { from: Date; day: WidgetDay }[], key: string | null): void
  clear(): void
}
