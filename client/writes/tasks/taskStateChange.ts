import type { AccountId } from '@fendles/core/ids/recordId'
import type { StateChange } from '@fendles/core/tasks/tickPlan'

/** What an action did to one task. The undo takes the whole list. */
export type TaskStateChange = StateChange & {
  after: StateChange['after'] & { stateChangeId: string }
  /** What it did to texts, and in whose library: on the first change of a list. */
  action?: { accountId: AccountId; notes: TickedNote[] }
}

/** A note whose text an action ticked, with the text since then. */
export type TickedNote = { id: string; after: string }
