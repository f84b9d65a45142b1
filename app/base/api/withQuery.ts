type QueryValue = string | number | boolean | null | undefined

/** Adds query parameters to a path. Leaves out empty, missing and false values. */
export function withQuery(path: string, params: Record<string, QueryValue>): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    if (value === true) query.append(name, '1')
    else if (value || value === 0) query.append(name, String(value))
  }
  const text = query.toString()
  return text === '' ? path : `${path}?${text}`
}
