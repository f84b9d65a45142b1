const DAYS_IN_WEEK = 7
const DAYS_IN_MONTH = 30.44

/** How old something is: "yesterday", "5 days ago", "3 weeks ago". */
export function daysAgoPhrase(days: number): string {
  const whole = Math.max(0, Math.floor(days))
  if (whole === 0) return 'today'
  if (whole === 1) return 'yesterday'
  if (whole <= 20) return `${whole} days ago`
  if (whole <= 60) return `${Math.round(whole / DAYS_IN_WEEK)} weeks ago`
  return `${Math.round(whole / DAYS_IN_MONTH)} months ago`
}
