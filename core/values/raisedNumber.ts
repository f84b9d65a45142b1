const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹'

/**
 * Writes a superscript number in plain text. Without this, 10⁶ would become 106, 180⁰C 1800C, and 1½, which some
 * pages write as "1<sup>1</sup>/2", 11/2.
 */
export function raisedNumber(digits: string, { before, after }: { before: string; after: string }) {
  if (!/^\d+$/.test(digits)) return digits
  if (/^\s*[/⁄]/.test(after)) return /\d$/.test(before) ? ` ${digits}` : digits
  return digits.replace(/\d/g, (digit) => RAISED.charAt(Number(digit)))
}
