/** Phones show by themselves where a keyboard is; browsers need the twin of this file. */
export function FocusRing(_props: { color: string }) {
  return null
}
