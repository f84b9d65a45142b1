export class TaskRuleError extends Error {
  override name = 'TaskRuleError'
}
