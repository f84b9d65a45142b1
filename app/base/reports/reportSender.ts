/** How many reports to keep while offline. The oldest are dropped first. */
const MAX_WAITING = 200
const BATCH_DELAY_MS = 3000

type Report = Record<string, unknown>

/** Sends reports in batches, without blocking the caller. Never throws. */
export function createReportSender(address: string | null) {
  let waiting: Report[] = []
  let isScheduled = false

  function send(report: Report): void {
    if (address === null) return
    keep([...waiting, { ...report, at: new Date().toISOString() }])
    if (isScheduled) return
    isScheduled = true
    setTimeout(() => void flush(address), BATCH_DELAY_MS)
  }

  async function flush(to: string): Promise<void> {
    isScheduled = false
    const reports = waiting
    waiting = []
    try {
      const headers = { 'content-type': 'application/json' }
      await fetch(to, { method: 'POST', headers, body: JSON.stringify({ reports }, withoutQuotes) })
    } catch {
      // Sent together with the next report.
      keep([...reports, ...waiting])
    }
  }

  function keep(reports: Report[]): void {
    waiting = reports.slice(-MAX_WAITING)
  }

  return send
}

/** Removes everything in quotation marks, because error messages quote what people wrote. */
function withoutQuotes(_key: string, value: unknown): unknown {
  return typeof value === 'string' ? value.replace(/["“].*["”]/s, '“…”') : value
}
