import type { ReactNode } from 'react'

type Props = { headHeight: number | null; children: ReactNode }

/** Only needed in browsers (`LowWindow.web.tsx`), because phones show the app upright. */
export function LowWindow({ children }: Props) {
  return children
}
