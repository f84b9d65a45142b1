export type GalleryPageProps = {
  /** Shows what a sample answered, for instance "sheet row: Events". */
  report(words: string): void
}
