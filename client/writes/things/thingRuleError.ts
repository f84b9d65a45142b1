/** A write refuses by a rule of saved things. Its message is for the person. */
export class ThingRuleError extends Error {
  override name = 'ThingRuleError'
}
