export const SHARING_NEEDS_CONNECTION = 'Sharing changes need a connection.'

export function roleWording(role: string): string {
  if (role === 'owner') return 'owner'
  return role === 'editor' ? 'can edit' : 'can read'
}

export function youCanWording(role: string): string {
  return role === 'editor' ? 'You can edit it' : 'You can read it'
}

export function firstNameOf(name: string | null | undefined): string {
  return name?.trim().split(/\s+/)[0] || 'Someone'
}

/** "A", "A and B", "A, B and C", "A, B and 2 others". */
export function namesWording(names: readonly string[]): string {
  const [first = '', second, third, ...others] = names
  if (second === undefined) return first
  if (third === undefined) return `${first} and ${second}`
  if (others.length === 0) return `${first}, ${second} and ${third}`
  return `${first}, ${second} and ${others.length + 1} others`
}

export function sharedWithWording(names: readonly string[]): string {
  return `Shared with ${namesWording(names)}`
}
