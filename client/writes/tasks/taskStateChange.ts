import type { AccountId } from '@fendles/core/ids/recordId'
import type { StateChange } from '@fendles/core/tasks/tickPlan'

/** What an action did to one task. The undo takes the whole list. */
export type TaskStateChange = StateChange & {
  after: StateChange['after'] & { stateChangeId: string }
  /** In whose library it was: on the first change of a list. */
  accountId?: AccountId
}
