/** A write refuses by a rule of tasks. Its message is for the person. */
export class TaskRuleError extends Error {
  override name = 'TaskRuleError'
}
