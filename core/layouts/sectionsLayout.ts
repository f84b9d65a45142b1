// Nothing uses this yet.

import { z } from 'zod'
import { SECTION_IDS } from './barDestination'
import { indexWithin, insertAmong, type LayoutEdit, refused } from './layoutEdit'

/** Sections are the lists of the library. */
type SectionsLayout = {
  /** Can contain lists that only other versions of the app have. They are kept but not shown. */
  order: readonly string[]
  hidden: readonly string[]
  /** Written by a newer version of the app. This version mustn't change it. */
  readOnly?: boolean
}

type SectionsEdit = LayoutEdit<SectionsLayout>

const VERSION = 1

const storedSectionsSchema = z.object({
  version: z.int(),
  order: z.array(z.string()),
  hidden: z.array(z.string()),
})

function defaultLibrarySections(): SectionsLayout {
  return { order: SECTION_IDS, hidden: [] }
}

export function readSectionsLayout(value: unknown): SectionsLayout {
  const stored = storedSectionsSchema.safeParse(value)
  if (!stored.success) return defaultLibrarySections()
  const { version, order, hidden } = stored.data
  return { order, hidden, readOnly: version > VERSION }
}

export function orderedSections(layout: SectionsLayout): { id: string; shown: boolean }[] {
  const ids = new Set(wholeOrder(layout).filter(isSection))
  return [...ids].map((id) => ({ id, shown: !layout.hidden.includes(id) }))
}

export function showSection(layout: SectionsLayout, id: string): SectionsEdit {
  const hidden = layout.hidden.filter((other) => other !== id)
  return editSections(layout, id, { order: wholeOrder(layout), hidden })
}

export function hideSection(layout: SectionsLayout, id: string): SectionsEdit {
  const hidden = layout.hidden.includes(id) ? layout.hidden : [...layout.hidden, id]
  return editSections(layout, id, { order: wholeOrder(layout), hidden })
}

export function moveSection(layout: SectionsLayout, id: string, index: number): SectionsEdit {
  const others = wholeOrder(layout).filter((other) => other !== id)
  const among = { known: others.filter(isSection), index: indexWithin(index, SECTION_IDS.length) }
  const { hidden } = layout
  return editSections(layout, id, { order: insertAmong(others, id, among), hidden })
}

export function resetSections(layout: SectionsLayout): SectionsEdit {
  return layout.readOnly ? refused('read-only') : { ok: true, layout: defaultLibrarySections() }
}

function editSections(layout: SectionsLayout, id: string, next: SectionsLayout): SectionsEdit {
  if (layout.readOnly) return refused('read-only')
  return isSection(id) ? { ok: true, layout: next } : refused('not-in')
}

/** Adds the lists that are missing because the app didn't have them yet when the order was saved. */
function wholeOrder({ order }: SectionsLayout): string[] {
  return [...new Set([...order, ...SECTION_IDS])]
}

function isSection(id: string): boolean {
  return SECTION_IDS.some((sectionId) => sectionId === id)
}
