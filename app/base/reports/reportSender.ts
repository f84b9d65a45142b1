/** What is kept while the network is away; the oldest go first. */
const MAX_WAITING = 200
const GATHER_MS = 3000

type Report = Record<string, unknown>

/**
 * Sends reports to `address`, a few at a time. Nobody waits for it, and it never fails towards its
 * caller. Without an address nothing is kept and nothing is sent.
 */
export function createReportSender(address: string | null) {
  let waiting: Report[] = []
  let isGathering = false

  function send(report: Report): void {
    if (address === null) return
    keep([...waiting, { ...report, at: new Date().toISOString() }])
    if (isGathering) return
    isGathering = true
    setTimeout(() => void flush(address), GATHER_MS)
  }

  async function flush(to: string): Promise<void> {
    isGathering = false
    const reports = waiting
    waiting = []
    try {
      const headers = { 'content-type': 'application/json' }
      await fetch(to, { method: 'POST', headers, body: JSON.stringify({ reports }) })
    } catch {
      // They go with the next report.
      keep([...reports, ...waiting])
    }
  }

  function keep(reports: Report[]): void {
    waiting = reports.slice(-MAX_WAITING)
  }

  return send
}
