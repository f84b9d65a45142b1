const BOX = /\[[ xX]\]/

/** The checkbox in `lead`, such as "[x]" in "- [x] ". Empty if there is none. */
export function boxIn(lead: string | undefined): string {
  return BOX.exec(lead ?? '')?.[0].toLowerCase() ?? ''
}

/**
 * Merges the white space and list markers before a word. A change made by only one side wins, and checkboxes are
 * merged separately. A side that is undefined is ignored.
 */
export function mergeLead(
  base: string | undefined,
  ours: string | undefined,
  theirs: string | undefined,
): string {
  if (ours === undefined || theirs === undefined) return ours ?? theirs ?? base ?? ''
  if (ours === base || ours === theirs) return theirs
  if (theirs === base) return ours
  const box = changedOf(boxIn(base), boxIn(ours), boxIn(theirs))
  const shape = changedOf(unticked(base ?? ''), unticked(ours), unticked(theirs))
  return box === '' ? shape : shape.replace(BOX, box)
}

/** The side that differs from `base`. If both do, the one that sorts last, whichever is ours. */
function changedOf(base: string, ...sides: string[]): string {
  return (
    sides
      .filter((side) => side !== base)
      .sort()
      .at(-1) ?? base
  )
}

export function unticked(lead: string): string {
  return lead.replace(BOX, '[ ]')
}
