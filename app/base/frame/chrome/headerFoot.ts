let foot: number | null = null

/** The lower edge of the current screen's header, below which messages appear. */
export function headerFoot(): number | null {
  return foot
}

export function setHeaderFoot(y: number): void {
  foot = y
}
