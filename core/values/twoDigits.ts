/** "07" for 7, as in dates and times. */
export function twoDigits(n: number): string {
  return String(n).padStart(2, '0')
}
