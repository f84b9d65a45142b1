/** The letter shown for a person without a picture. */
export function initialOf(name: string | null): string {
  const [first = '?'] = name?.trim() ?? ''
  return first.toLocaleUpperCase()
}
