export type GalleryPageProps = {
  /** Shows what was pressed, for example "button: tertiary". */
  report(text: string): void
}
