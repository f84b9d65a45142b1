export type HomeSectionProps = {
  now: Date
  /** The zone in which the person's days begin. */
  tz: string
}
