import type { StateChange } from '@fendles/core/tasks/tickPlan'

/** How an action changed one task. To undo the action, pass all its changes to `undoTaskStateChanges`. */
export type TaskStateChange = StateChange & {
  after: StateChange['after'] & { stateChangeId: string }
}
