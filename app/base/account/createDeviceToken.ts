import type { PersonId } from '@fendles/core/ids/recordId'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { DeviceToken } from '@fendles/core/wire/deviceTokens'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'
import type { ShareSheetPort } from '../platform/share-sheet/shareSheetPort'

/** `share-extension/SaveShareController.swift` reads these fields by name. */
const accountSchema = z.object({
  person: z.string(),
  server: z.string(),
  /** Null until the server has issued one. Until then, the share sheet only saves on the phone. */
  token: z
    .object({
      id: z.string(),
      secret: z.string(),
      expiresAt: timestampSchema,
      checkedAt: timestampSchema,
    })
    .nullable(),
})

type Account = z.infer<typeof accountSchema>
type Token = NonNullable<Account['token']>

type Ports = {
  store: ShareSheetPort['account']
  server: string
  api: {
    makeDeviceToken(): Promise<{ token: string; deviceToken: DeviceToken }>
    deviceTokens(): Promise<{ deviceTokens: DeviceToken[] }>
    revokeDeviceToken(id: string): Promise<unknown>
  }
  report(error: unknown): void
}

const RENEW_BEFORE_MS = 7 * 24 * 3600_000
const CHECK_EVERY_MS = 6 * 3600_000

/** Lets the share sheet save for the signed-in person while the app is closed. Its token is valid for nothing else. */
export function createDeviceToken({ store, server, api, report }: Ports) {
  const storeInTurn = createSerialQueue()
  const renewInTurn = createSerialQueue()
  /** A new object for each sign-in, so that a late response can never affect another person. */
  let session: { person: PersonId } | null = null

  const read = () => storeInTurn(async () => accountIn(await store.read()))

  const save = (signIn: { person: PersonId }, token: Token | null) =>
    storeInTurn(async () => {
      const account: Account = { person: signIn.person, server, token }
      if (session === signIn) await store.write(JSON.stringify(account))
    })

  async function keep(person: PersonId): Promise<void> {
    const current = session?.person === person ? session : { person }
    session = current
    const account = await read()
    // From now on, the share sheet saves for this person, even if the server can't be reached.
    if (account?.person !== person || account.server !== server) await save(current, null)
    await renewInTurn(async () => {
      const token = (await read())?.token ?? null
      if (session !== current || (token && isFresh(token))) return
      await save(current, (token && (await check(token))) ?? (await make()))
    })
  }

  /** Null if the token must be replaced. */
  async function check(token: Token): Promise<Token | null> {
    if (endsSoon(token)) return null
    const { deviceTokens } = await api.deviceTokens()
    const onServer = deviceTokens.find(({ id }) => id === token.id)
    if (!onServer || onServer.revokedAt !== null || endsSoon(onServer)) return null
    return { ...token, checkedAt: new Date().toISOString() }
  }

  async function make(): Promise<Token> {
    const { token, deviceToken } = await api.makeDeviceToken()
    const { id, expiresAt } = deviceToken
    return { id, secret: token, expiresAt, checkedAt: new Date().toISOString() }
  }

  /** Throws if the phone can't delete the stored account. */
  async function end(): Promise<void> {
    session = null
    const last = await read()
    await storeInTurn(store.remove)
    if (last?.token) await api.revokeDeviceToken(last.token.id).catch(report)
  }

  return {
    /** Makes sure that the share sheet has a valid token for this person. Null signs the share sheet out. */
    keepFor: (person: PersonId | null) => (person === null ? end() : keep(person)).catch(report),
    end,
  }
}

function accountIn(text: string | null): Account | null {
  return accountSchema.safeParse(parsedJson(text)).data ?? null
}

function isFresh(token: Token): boolean {
  const age = Date.now() - Date.parse(token.checkedAt)
  return !endsSoon(token) && age >= 0 && age < CHECK_EVERY_MS
}

function endsSoon({ expiresAt }: { expiresAt: string }): boolean {
  return Date.parse(expiresAt) - Date.now() <= RENEW_BEFORE_MS
}
