/** "07" for 7, as days, months and clock times are written. */
export function twoDigits(n: number): string {
  return String(n).padStart(2, '0')
}
