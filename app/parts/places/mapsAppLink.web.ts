export function mapsAppLink(): string | null {
  return null
}
