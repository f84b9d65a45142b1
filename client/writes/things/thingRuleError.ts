/** A change to a saved thing isn't allowed. The message is shown to the person. */
export class ThingRuleError extends Error {
  override name = 'ThingRuleError'
}
