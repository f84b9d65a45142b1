const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹'

/**
 * Writes superscript in plain text, so that 10⁶ doesn't become 106. Before a slash, a number is part of a fraction:
 * "1<sup>1</sup>/2" becomes "1 1/2".
 */
export function superscriptText(
  digits: string,
  { before, after }: { before: string; after: string },
) {
  if (!/^\d+$/.test(digits)) return digits
  if (/^\s*[/⁄]/.test(after)) return /\d$/.test(before) ? ` ${digits}` : digits
  return digits.replace(/\d/g, (digit) => RAISED.charAt(Number(digit)))
}
