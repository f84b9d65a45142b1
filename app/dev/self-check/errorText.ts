/** Some libraries throw values that aren't errors. */
export function errorText(thrown: unknown): string {
  if (thrown === undefined || thrown === null) return 'The library threw nothing.'
  if (thrown instanceof Error) return thrown.message.trim() || thrown.name
  if (typeof thrown === 'string') return thrown.trim() || 'The library threw an empty message.'
  const text = jsonOf(thrown)
  return text === undefined || text === '{}' ? 'The library threw something with no message.' : text
}

function jsonOf(value: unknown): string | undefined {
  try {
    return JSON.stringify(value)
  } catch {
    return undefined
  }
}
