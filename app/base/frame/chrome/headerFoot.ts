let foot: number | null = null

/** Where the header of the screen in front ends, for the message that shows below it. */
export function headerFoot(): number | null {
  return foot
}

export function setHeaderFoot(y: number): void {
  foot = y
}
