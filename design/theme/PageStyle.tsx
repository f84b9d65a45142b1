type Props = { ring: string; ground: string }

/** Phones draw this by themselves; browsers need the twin of this file. */
export function PageStyle(_props: Props) {
  return null
}
