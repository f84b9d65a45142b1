import type { AccountId } from '@fendles/core/ids/recordId'
import type { StateChange } from '@fendles/core/tasks/tickPlan'

/** How an action changed one task. To undo the action, pass all its changes to `undoTaskStateChanges`. */
export type TaskStateChange = StateChange & {
  after: StateChange['after'] & { stateChangeId: string }
  /** The account whose library was changed. Only set on the first change of an action. */
  accountId?: AccountId
}
