import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sign, verify } from 'hono/jwt'

const KEY_BYTES = 32

type TokenUse = 'session' | 'device' | 'sync' | 'file' | 'speech'

export type Tokens = ReturnType<typeof createTokens>

/** Signs and verifies tokens with a key that is created when the server first starts. */
export function createTokens(dataFolder: string) {
  const key = readOrMakeKey(join(dataFolder, 'signing.key'))
  return {
    sign(use: TokenUse, claims: Record<string, unknown>, lifeSeconds: number): Promise<string> {
      const now = Math.floor(Date.now() / 1000)
      return sign({ ...claims, aud: use, iat: now, exp: now + lifeSeconds }, key, 'HS256')
    },
    /** Null if the token is forged, expired or made for another use. */
    async read(use: TokenUse, token: string): Promise<Record<string, unknown> | null> {
      const claims = await verify(token, key, 'HS256').catch(() => null)
      return claims?.aud === use ? claims : null
    },
  }
}

function readOrMakeKey(file: string): string {
  const stored = existsSync(file) ? readFileSync(file, 'utf8') : ''
  if (stored.length === 2 * KEY_BYTES) return stored
  const key = randomBytes(KEY_BYTES).toString('hex')
  writeFileSync(file, key, { mode: 0o600 })
  return key
}
