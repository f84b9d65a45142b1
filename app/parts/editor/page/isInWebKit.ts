export function isInWebKit(): boolean {
  return navigator.vendor.startsWith('Apple')
}
