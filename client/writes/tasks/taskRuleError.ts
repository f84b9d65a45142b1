export class TaskRuleError extends Error {
  override name = 'TaskRuleError'
}

export function noteNotHereError(): TaskRuleError {
  return new TaskRuleError('This note is not on this computer.')
}
