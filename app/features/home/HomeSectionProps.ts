export type HomeSectionProps = {
  now: Date
  zone: string
}
