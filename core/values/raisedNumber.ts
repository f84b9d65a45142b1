const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹'

/**
 * A number that stands raised among other words, for a text without looks. Else 10⁶ would be 106, 180⁰C
 * would be 1800C, and 1½, which pages write as "1<sup>1</sup>/2", would be 11/2.
 */
export function raisedNumber(digits: string, { before, after }: { before: string; after: string }) {
  if (!/^\d+$/.test(digits)) return digits
  if (/^\s*[/⁄]/.test(after)) return /\d$/.test(before) ? ` ${digits}` : digits
  return digits.replace(/\d/g, (digit) => RAISED.charAt(Number(digit)))
}
