import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { bundleScript } from './testBundle'
import type { PhoneOptions, PhoneReport } from './testPhone'

/** Starts a process that acts as a phone and makes random changes. */
export async function startTestPhone(options: PhoneOptions) {
  const script = await bundleScript(join(import.meta.dirname, 'testPhone.ts'))
  const saved: string[] = []
  let errors = ''
  let onReport = (_report: PhoneReport) => {}
  let phone = start()

  function start(): ChildProcess {
    const started = spawn(process.execPath, [script, JSON.stringify(options)], {
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    })
    started.stderr?.on('data', (text) => {
      errors = (errors + text).slice(-5000)
    })
    started.on('message', (message: string | PhoneReport) => {
      if (typeof message === 'string') saved.push(message)
      else onReport(message)
    })
    return started
  }

  async function kill(): Promise<void> {
    phone.kill('SIGKILL')
    if (phone.signalCode === null && phone.exitCode === null) await once(phone, 'exit')
  }

  return {
    /** The texts of all writes that the phone reported as saved. */
    saved,
    kill,
    async restart(): Promise<void> {
      await kill()
      phone = start()
    },
    /** Tells the phone to stop writing and only send what it has. */
    rest: () => phone.send('rest'),
    report: () =>
      new Promise<PhoneReport>((resolve, reject) => {
        const fail = () => reject(new Error(`The phone process exited unexpectedly.\n${errors}`))
        if (phone.exitCode !== null) return fail()
        phone.once('exit', fail)
        onReport = (report) => {
          phone.off('exit', fail)
          resolve(report)
        }
        phone.send('report')
      }),
  }
}
