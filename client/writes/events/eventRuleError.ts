/** A write refuses by a rule of events. Its message is for the person. */
export class EventRuleError extends Error {
  override name = 'EventRuleError'
}
