let foot: number | null = null

/** The lower edge of the most recent header. Messages at the top of the screen appear below it. */
export function headerFoot(): number | null {
  return foot
}

export function setHeaderFoot(y: number): void {
  foot = y
}
