/** The message can be shown to the person. */
export class EventRuleError extends Error {
  override name = 'EventRuleError'
}
