import type { ReactNode } from 'react'

type Props = { isInFront: boolean; children: ReactNode }

/** Phones restore the focus themselves. Browsers use the .web version of this file. */
export function RememberedFocus({ children }: Props) {
  return children
}
