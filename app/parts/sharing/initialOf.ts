export function initialOf(name: string | null): string {
  const [first = '?'] = name?.trim() ?? ''
  return first.toLocaleUpperCase()
}
