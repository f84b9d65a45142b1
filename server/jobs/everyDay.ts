import { DAY_MS } from '@fendles/core/dates/zones'

/** Runs `work` now and then once a day. If it fails, the rest is done the next day. */
export function everyDay(work: (isStopped: () => boolean) => Promise<void>) {
  let isStopped = false
  const run = () =>
    work(() => isStopped).catch((error) => {
      if (!isStopped) console.error(error)
    })
  let running = run()
  const timer = setInterval(() => {
    running = run()
  }, DAY_MS)
  return {
    async stop(): Promise<void> {
      isStopped = true
      clearInterval(timer)
      await running
    },
  }
}
