const BOX = /\[[ xX]\]/

/** The box of a checklist item in what stands before its words, or nothing. */
export function boxIn(lead: string | undefined): string {
  return BOX.exec(lead ?? '')?.[0].toLowerCase() ?? ''
}

/**
 * The white space and list signs that two sides lead to. What only one changed is as it wants, and
 * ticks are settled apart. A side where nothing precedes the words has no say.
 */
export function settleLead(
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

/** Where both changed it, the choice doesn't depend on whose change came first. */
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
