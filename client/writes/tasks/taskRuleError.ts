/** The message is shown to the person. */
export class TaskRuleError extends Error {
  override name = 'TaskRuleError'
}
