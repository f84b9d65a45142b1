/** Shortens large numbers: "999", "1.5K", "12K". */
export function formatCount(count: number): string {
  if (count < 1000) return String(count)
  const thousands = count < 10_000 ? Math.round(count / 100) / 10 : Math.round(count / 1000)
  return `${thousands}K`
}
