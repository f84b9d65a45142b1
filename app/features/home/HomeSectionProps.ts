export type HomeSectionProps = {
  now: Date
  /** The time zone in which the person's days begin. */
  zone: string
}
