export type GalleryPageProps = {
  /** Shows the result of a sample, for example "sheet row: Events". */
  report(text: string): void
}
