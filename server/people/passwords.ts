import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { createFairQueue } from './createFairQueue'

const derive = promisify<string, Buffer, number, object, Buffer>(scrypt)

// Each try takes 32 MB and a fraction of a second: unnoticeable for one person, expensive for somebody who tries
// millions.
const COST = { N: 32768, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }

export function createPasswords() {
  const inTurn = createFairQueue()
  const hashWith = (password: string, salt: Buffer, queueName: string) =>
    inTurn(queueName, () => derive(password.normalize('NFKC'), salt, 32, COST))

  return {
    async hash(password: string, queueName: string): Promise<string> {
      const salt = randomBytes(16)
      const hash = await hashWith(password, salt, queueName)
      return `${salt.toString('hex')}:${hash.toString('hex')}`
    },
    /** Pass null as the stored hash if there is none. The check then takes just as long. */
    async match(password: string, stored: string | null, queueName: string): Promise<boolean> {
      const [salt = '', hash = ''] = (stored ?? `${'0'.repeat(32)}:${'0'.repeat(64)}`).split(':')
      const given = await hashWith(password, Buffer.from(salt, 'hex'), queueName)
      return timingSafeEqual(given, Buffer.from(hash, 'hex')) && stored !== null
    },
  }
}
