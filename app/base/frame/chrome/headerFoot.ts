let foot: number | null = null

/** The lower edge of the header shown last. Messages at the top of the screen appear below it. */
export function headerFoot(): number | null {
  return foot
}

export function setHeaderFoot(y: number): void {
  foot = y
}
