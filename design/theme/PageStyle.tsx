type Props = { ring: string; ground: string }

/** Sets the CSS of the whole page in browsers (`PageStyle.web.tsx`). Does nothing on phones. */
export function PageStyle(_props: Props) {
  return null
}
