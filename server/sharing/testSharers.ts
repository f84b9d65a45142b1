import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import {
  ended_shares,
  share_people,
  shared_fendle_access,
  shared_fendle_copies,
  shared_fendle_links,
  shared_note_access,
  shared_note_copies,
  shared_note_details,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import {
  invitationsSchema,
  type LeaveNotes,
  type MemberRole,
  type Share,
  type ShareTarget,
  type StoppedSharing,
  shareListingSchema,
  shareSchema,
  stoppedSharingSchema,
} from '@fendles/core/wire/sharing'
import { openTestAccount } from '../operations/testAccount'
import type { TestServer } from '../testServer'

type Addressee = { email: string }

export async function openSharers(server: TestServer) {
  return {
    nora: await openSharer(server, 'nora'),
    elias: await openSharer(server, 'elias'),
    mia: await openSharer(server, 'mia'),
  }
}

export type Sharer = Awaited<ReturnType<typeof openSharer>>

export async function openSharer(server: TestServer, firstName: string) {
  const name = `${firstName}.${newId()}`
  const account = await openTestAccount(server, name)
  const { rows } = account

  async function post(path: string, body: object = {}, method = 'POST') {
    const answer = await account.ask(path, { method, body })
    return { status: answer.status, body: await answer.json() }
  }

  async function invitations() {
    const answer = await account.ask(`${paths.sharing.invitations}?fendles=1`)
    return invitationsSchema.parse(await answer.json())
  }

  async function listing({ kind, id }: ShareTarget) {
    const answer = await account.ask(paths.sharing.shares(kind, id))
    return shareListingSchema.parse(await answer.json())
  }

  async function shareOf(target: ShareTarget, { email }: Addressee): Promise<Share | undefined> {
    const { shares } = await listing(target)
    return shares.find(({ invitedEmail }) => invitedEmail === email)
  }

  return {
    ...account,
    email: `${name}@example.test`,
    post,
    listing,
    shareOf,

    async attach(
      noteId: NoteId,
      bytes: string | Buffer<ArrayBuffer>,
      inline = false,
    ): Promise<string> {
      const about = { kind: 'image', mime: 'image/png', inline, filename: 'sun.png' }
      const addedAt = new Date().toISOString()
      const file = { id: newId() as string, byteSize: bytes.length, addedAt, ...about }
      const { uploadUrl } = (await post(paths.files.upload(noteId), file)).body
      await fetch(uploadUrl, { method: 'PUT', body: bytes })
      return file.id
    },

    async share({ kind, id }: ShareTarget, to: Addressee, role: MemberRole = 'editor') {
      const request = { email: to.email, role }
      return shareSchema.parse((await post(paths.sharing.shares(kind, id), request)).body)
    },
    async answer(isAccepted = true): Promise<void> {
      const { notes, fendles } = await invitations()
      const [kind, waiting] = notes[0] ? ['note', notes[0]] : ['fendle', fendles[0]]
      const { id = '', revision } = waiting?.share ?? {}
      const { acceptInvitation, declineInvitation } = paths.sharing
      const path = (isAccepted ? acceptInvitation : declineInvitation)(String(kind), id)
      const { status } = await post(path, { revision })
      if (status !== 200) throw new Error(`The invitation could not be answered: ${status}`)
    },
    async end(target: ShareTarget, who: Addressee): Promise<Share> {
      const share = await shareOf(target, who)
      const path = paths.sharing.share(target.kind, target.id, share?.id ?? '')
      return shareSchema.parse((await post(path, { revision: share?.revision }, 'DELETE')).body)
    },
    async stop(target: ShareTarget): Promise<StoppedSharing> {
      const { accessRevision } = (await listing(target)).access
      const path = paths.sharing.stop(target.kind, target.id)
      return stoppedSharingSchema.parse((await post(path, { accessRevision })).body)
    },
    restore({ kind, id }: ShareTarget, ended: Share[], endingId?: string) {
      const shares = ended.map((share) => ({ id: share.id, revision: share.revision }))
      return post(paths.sharing.restore(kind, id), { shares, endingId })
    },
    async leave({ kind, id }: ShareTarget, notes?: LeaveNotes): Promise<void> {
      await post(paths.sharing.leave(kind, id), { notes })
    },

    /** What is shared with this account: maps the texts of notes and the names of fendles to the account's role. */
    sees(): Record<string, string | null> {
      const ofFendles = rows
        .where(shared_fendle_copies, Sql`true`)
        .map((copy) => [copy.name, rows.find(shared_fendle_access, copy.fendle_id)?.role])
      const ofNotes = rows
        .where(shared_note_copies, Sql`true`)
        .map((copy) => [copy.content, rows.find(shared_note_access, copy.id)?.role])
      return Object.fromEntries([...ofFendles, ...ofNotes])
    },
    mayRead: (): string[] => rows.idsWhere(shared_note_access, Sql`true`),
    /** The people with access to a note or fendle, as this account sees them. */
    people(id: NoteId | FendleId): Record<string, string | null> {
      const found = rows.where(share_people, Sql`? IN ("note_id", "fendle_id")`, id)
      return Object.fromEntries(found.map((one) => [one.name?.split('.')[0], one.role]))
    },
    links: (fendleId: FendleId): NoteId[] =>
      rows.where(shared_fendle_links, Sql`"fendle_id" = ?`, fendleId).map((link) => link.item_id),
    /** Shared fendles whose notes are still arriving, with the expected number of notes. */
    arriving(): Record<string, number | null> {
      const copies = rows.where(shared_fendle_copies, Sql`"notes_arriving"`)
      return Object.fromEntries(copies.map((copy) => [copy.name, copy.notes_expected]))
    },
    /** Why the account lost access to fendles, by fendle name. */
    ends(): Record<string, string> {
      const ended = rows.where(ended_shares, Sql`true`)
      return Object.fromEntries(ended.map((one) => [one.fendle_name, one.reason]))
    },
    /** Everything that is left of other people's notes and fendles. */
    traces: (): string[] =>
      [
        shared_note_access,
        shared_note_copies,
        shared_note_details,
        shared_fendle_access,
        shared_fendle_copies,
        shared_fendle_links,
        share_people,
      ].flatMap((table) => rows.idsWhere(table, Sql`true`)),
  }
}
