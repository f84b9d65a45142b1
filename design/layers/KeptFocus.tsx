import type { ReactNode } from 'react'

type Props = { isInFront: boolean; children: ReactNode }

/** Phones do this by themselves; browsers need the twin of this file. */
export function KeptFocus({ children }: Props) {
  return children
}
