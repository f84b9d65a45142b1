/** The message may be shown to the person. */
export class ThingRuleError extends Error {
  override name = 'ThingRuleError'
}
