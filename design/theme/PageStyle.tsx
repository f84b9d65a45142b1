type Props = { ring: string; ground: string }

/** Phones need nothing here. Browsers use the .web version of this file. */
export function PageStyle(_props: Props) {
  return null
}
