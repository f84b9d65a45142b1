/** What is running: the released app or the test build of a pull request. */
export type RunningInfo = { kind: 'main' } | { kind: 'pr'; number: number; title: string | null }

export type AutomaticReturnReason = 'pr_closed' | 'no_fitting_update' | 'crashed_at_start'

export function prChannel(number: number): string {
  return `pr-${number}`
}

export function parsePrChannelNumber(channel: string | null): number | null {
  const digits = /^pr-(\d+)$/.exec(channel ?? '')?.[1]
  return digits === undefined ? null : Number(digits)
}

export function testBuildLabel({
  number,
  title,
}: {
  number: number
  title: string | null
}): string {
  return title === null ? `#${number}` : `#${number} · ${title}`
}

export function updateBannerText(info: RunningInfo): string {
  return info.kind === 'main' ? 'New version ready' : `New version of #${info.number} ready`
}

export function automaticReturnNotice(number: number, reason: AutomaticReturnReason): string {
  return `#${number} ${WHY_BACK[reason]} — back on main.`
}

const WHY_BACK: Record<AutomaticReturnReason, string> = {
  // Also shown for pull requests closed without merging: the server only lists open ones.
  pr_closed: 'was merged',
  no_fitting_update: 'needs a new build',
  crashed_at_start: "didn't start",
}

/** Null if the test build can still be used. */
export function automaticReturnReasonFromList(
  listed: { compatible: boolean } | undefined,
): AutomaticReturnReason | null {
  if (listed === undefined) return 'pr_closed'
  return listed.compatible ? null : 'no_fitting_update'
}
