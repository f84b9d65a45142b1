import { c } from '@fendles/core/schema/column'
import { defineTable } from '@fendles/core/schema/defineTable'

// What the server remembers of an account beside its library. No device ever sees these rows.

/** How a note was last taken in from a share sheet. The row's id is the note's. */
export const share_captures = defineTable('share_captures', {
  id: c.text().primaryKey(),
  share_key: c.text().notNull(),
  revision: c.integer().notNull(),
  content: c.text().notNull(),
})

/** Fendles that two devices made under one name, and the one that was kept for both. */
export const fendle_twins = defineTable('fendle_twins', {
  id: c.text().primaryKey(),
  kept_id: c.text().notNull(),
})

/** What undoing a merge of two notes needs. The row's id is the suggestion's. */
export const accepted_merges = defineTable('accepted_merges', {
  id: c.text().primaryKey(),
  title_before: c.text(),
  content_before: c.text().notNull(),
  title_after: c.text(),
  content_after: c.text().notNull(),
  /** The things that the merge linked with the note that stayed. */
  linked_ids: c.json().notNull(),
  accepted_at: c.time().notNull(),
  undone_at: c.time(),
})
