import { setTimeout } from 'node:timers/promises'
import { idFrom } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { DOUBLE_TAP_MS } from '@fendles/design/layers/strayTap'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { openApp } from './openApp'
import { type SharerWithPage, useSharers } from './openSharer'
import { createAccount } from './signUp'
import { visit } from './visit'

const openSharer = useSharers()

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const shareWindow = (page: Page) => page.getByTestId('share-window')
const lineOf = (page: Page, name: string | RegExp) =>
  page.getByTestId('person-line').filter({ hasText: name })

async function openShareWindow({ page }: SharerWithPage, fendleId: string): Promise<void> {
  await visit(page, `/fendle/${fendleId}`)
  await button(page, 'More').tap()
  await button(page, 'Share…').tap()
  await shareWindow(page).waitFor()
}

async function invite({ page }: SharerWithPage, email: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Invite by email' }).fill(email)
  await button(page, 'Invite').tap()
}

async function setOffline({ page }: SharerWithPage, isOffline: boolean): Promise<void> {
  await page.context().setOffline(isOffline)
  await expect.poll(() => page.evaluate(() => navigator.onLine)).toBe(!isOffline)
}

test('shares a fendle, accepts it on the home screen, and revokes and restores access', async () => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const id = await nora.fendle('Trips')
  await nora.note('Night train to Rome', id)
  await openShareWindow(nora, id)
  await shareWindow(nora.page).getByText('1 note, archived ones too').waitFor()
  await invite(nora, elias.email)
  await expectMessage(nora.page, `Invited ${elias.email}`)
  await lineOf(nora.page, elias.email).getByText('Waiting for them to say yes').waitFor()

  await elias.page.reload()
  await elias.page.getByTestId('home-invitation').getByText('shared Trips with you').tap()
  await elias.page.getByText(`Sent by ${nora.email}`).waitFor()
  await button(elias.page, 'Accept').tap()
  await elias.page.waitForURL(`**/fendle/${id}?arriving=1`)
  await elias.page.getByText('Night train to Rome').waitFor()

  await openShareWindow(nora, id)
  const member = lineOf(nora.page, elias.email)
  await member.tap()
  await button(nora.page, 'Can read').last().tap()
  await member.getByText('can read').waitFor()
  await expectMessage(nora.page, 'can read')
  await expect.poll(() => elias.sees()).toMatchObject({ Trips: 'reader' })

  await keepUndoVisible(nora.page)
  await member.tap()
  await button(nora.page, /^Remove elias/).tap()
  await expectMessage(nora.page, 'Removed elias')
  await elias.page.getByText('removed you from Trips').first().waitFor()
  await button(nora.page, 'Undo').tap()
  await expectMessage(nora.page, 'Sharing is back as it was')
  await member.waitFor()

  await button(nora.page, 'Stop sharing').tap()
  await nora.page.getByRole('alertdialog').getByText('Stop sharing', { exact: true }).tap()
  await expectMessage(nora.page, 'Stopped sharing with elias')
  await expect.poll(() => elias.sees()).toEqual({})
  await button(nora.page, 'Undo').tap()
  await expectMessage(nora.page, 'is back')
  await expect.poll(() => elias.sees()).toMatchObject({ Trips: 'reader' })
})

test.each([
  ['Accept', 'Anything you add here'],
  ['Decline', 'This invitation is no longer waiting'],
])('after the response to “Accept” got lost, “%s” shows “%s”', async (answer, shown) => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const { page } = elias
  const id = await nora.fendle('Trips')
  await nora.share({ kind: 'fendle', id }, elias)
  await page.reload()
  await page.getByTestId('home-invitation').getByText('shared Trips with you').tap()
  const loseResponse = async (route: Route) => {
    await route.fetch()
    // After a faster response, the next tap could count as a double tap.
    await setTimeout(DOUBLE_TAP_MS)
    await route.abort()
  }
  await page.route('**/accept', loseResponse, { times: 1 })
  const reloaded = page.waitForResponse(`**${paths.sharing.invitations}*`)
  await button(page, 'Accept').tap()
  await page.getByText('Sharing changes need a connection.').waitFor()
  // On “Decline”, the Enter key would decline instead of trying again.
  await button(page, 'Accept').and(page.locator(':focus')).waitFor()
  // The invitation is no longer waiting.
  await reloaded
  await button(page, answer).tap()
  await page.getByText(shown).waitFor()
})

test('a person who accepts another invitation isn’t told any more that they were removed', async () => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const { page } = elias
  const target = { kind: 'fendle', id: await nora.fendle('Trips') } as const
  await nora.share(target, elias)
  await elias.answer()
  await nora.end(target, elias)
  await visit(page, `/fendle/${target.id}`)
  await page.getByText('removed you from Trips').waitFor()
  await nora.share(target, elias)
  const share = await nora.shareOf(target, elias)

  // The accepted fendle can't be downloaded yet.
  await setOffline(elias, true)
  await page.route('**/sync-engine/**', (route) => route.abort())
  await setOffline(elias, false)
  await visit(page, `/fendle-invitation/${share?.id}`)
  await button(page, 'Accept').tap()
  await page.waitForURL(`**/fendle/${target.id}?arriving=1`)
  await page.getByText('removed you from Trips').waitFor({ state: 'detached' })
  await page.unroute('**/sync-engine/**')
  await page.getByText('Anything you add here').waitFor()
})

test('says that people removed from a fendle can still see it through its parent', async () => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const { page } = nora
  const house = await nora.fendle('House')
  const garden = await nora.fendle('Garden', house)
  for (const [id, role] of [
    [house, 'editor'],
    [garden, 'reader'],
  ] as const) {
    await nora.share({ kind: 'fendle', id }, elias, role)
    await elias.answer()
  }
  await openShareWindow(nora, garden)
  const byHouse = lineOf(page, 'by House')
  await byHouse.getByText('can edit').waitFor()
  await byHouse.tap()
  await button(page, /^Remove elias/).tap()
  await expectMessage(page, 'still has it by House')
  await byHouse.tap()
  await button(page, 'People of House').tap()
  await page.getByText('Who sees “House”').waitFor()
})

test('says how many notes leave the fendle when its sharing stops', async () => {
  const [nora, elias, mia] = await Promise.all([
    openSharer('nora'),
    openSharer('elias'),
    openSharer('mia'),
  ])
  const house = await nora.fendle('House')
  const garden = await nora.fendle('Garden', house)
  for (const [id, member] of [
    [house, elias],
    [garden, mia],
  ] as const) {
    await nora.share({ kind: 'fendle', id }, member)
    await member.answer()
    await member.note('Tent', id)
  }
  // The garden is shared separately, so Mia's note stays there.
  await mia.leave({ kind: 'fendle', id: garden })
  await openShareWindow(nora, house)
  const { page } = nora
  await button(page, 'Stop sharing').tap()
  await page.getByText('The 1 note they added leaves the fendle.').waitFor()
  await button(page, 'Cancel').tap()

  // Elias's note stays on the fendle until sharing stops.
  await nora.share({ kind: 'fendle', id: house }, { email: 'tom@example.test' })
  await nora.end({ kind: 'fendle', id: house }, elias)
  await lineOf(page, elias.email).waitFor({ state: 'detached' })
  await button(page, 'Stop sharing').tap()
  await page.getByText('The 1 note others added leaves the fendle.').waitFor()
})

test('says why an invitation can’t be sent, and sends it once the problem is solved', async () => {
  const nora = await openSharer('nora')
  const id = await nora.fendle('Trips')
  await nora.page.setViewportSize({ width: 320, height: 568 })
  const shares = `**${paths.sharing.shares('fendle', id)}`
  await nora.page.route(shares, (route) => route.abort())
  await openShareWindow(nora, id)
  await invite(nora, 'elias@example.test')
  const noConnection = shareWindow(nora.page).getByText('Sharing changes need a connection.')
  // For the list and for the invitation.
  await expect.poll(() => noConnection.count()).toBe(2)
  await nora.page.unroute(shares)
  await button(nora.page, 'Try again').tap()
  await expect.poll(() => noConnection.count()).toBe(0)
  const rightEdge = async () => {
    const { x, width } = await boxAtRest(button(nora.page, 'Invite'))
    return x + width
  }
  await expect.poll(rightEdge).toBeLessThanOrEqual(320)
  const address = nora.page.getByRole('textbox', { name: 'Invite by email' })
  await address.fill('elias')
  await address.press('Enter')
  await shareWindow(nora.page).getByText('Enter a valid email address.').waitFor()
  // The field keeps the focus, so that the address can be corrected.
  expect(await address.evaluate((field) => field === document.activeElement)).toBe(true)
  await invite(nora, nora.email)
  await shareWindow(nora.page).getByText('This fendle already belongs to you.').waitFor()
  await setOffline(nora, true)
  await invite(nora, 'elias@example.test')
  await noConnection.waitFor()
  await setOffline(nora, false)
  await invite(nora, 'elias@example.test')
  await lineOf(nora.page, 'elias@example.test').waitFor()
})

test('shows a shared fendle to a person who has saved nothing yet, and lets them leave it', async () => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const id = await nora.fendle('Trips')
  await nora.share({ kind: 'fendle', id }, elias)
  await elias.answer()
  const { page } = elias
  await page.getByTestId('home').getByText('Trips').waitFor()
  await visit(page, '/fendles')
  await page.getByTestId('shared-fendles').getByText('Trips').waitFor()

  const tickets = await elias.note('Tickets', id)
  await visit(page, '/')
  await page.getByTestId('recent-notes').getByText('Tickets').waitFor()
  await page.getByTestId('shared-fendles').getByText('Trips').waitFor()
  await nora.page.clock.install()
  await visit(nora.page, '/settings/sharing')
  await nora.page.getByTestId('shared-by-me').getByText('Trips').waitFor()
  await visit(page, '/settings/sharing')
  await button(page, 'Leave Trips').tap()
  await button(page, 'Leave, and take my note with me').tap()
  await expectMessage(page, 'You left the fendle')
  await page.getByText('Trips').waitFor({ state: 'detached' })
  expect(elias.fendlesOf(tickets)).toEqual([elias.inboxId])
  expect(nora.sees()).toEqual({})
  // The list stays correct while its page is open.
  await nora.page.clock.fastForward('00:30')
  await nora.page.getByTestId('shared-by-me').waitFor({ state: 'detached' })
})

test('asks members who leave or are removed whether their notes stay on the fendle', async () => {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const target = { kind: 'fendle', id: await nora.fendle('Trips') } as const
  await nora.share(target, elias)
  await elias.answer()
  await elias.note('Tickets', target.id)
  const { page } = elias
  await page.getByTestId('recent-notes').getByText('Tickets').waitFor()
  await visit(page, `/fendle/${target.id}`)
  await page.getByTestId('fendle-sharing-line').tap()
  await lineOf(page, 'You').getByText('can edit').waitFor()
  await button(page, 'Leave Trips').tap()
  await button(page, 'Leave, and keep my note on the fendle').tap()
  await expectMessage(page, 'You left the fendle')
  await expect.poll(() => nora.sees()).toEqual({ Tickets: 'editor' })

  await nora.share(target, elias)
  await elias.answer()
  await nora.end(target, elias)
  await visit(page, '/')
  const notice = page.getByTestId('home-share-ended')
  await notice.getByText('removed you from Trips. Your 1 note is still on it.').waitFor()
  await button(page, 'Take it off').tap()
  await notice.waitFor({ state: 'detached' })
  await expect.poll(() => nora.sees()).toEqual({})
})

test('opens an invitation from its link, even without an account, but only for the person invited', async () => {
  const [nora, elias, mia] = await Promise.all([
    openSharer('nora'),
    openSharer('elias'),
    openSharer('mia'),
  ])
  const id = await nora.fendle('Trips')
  await nora.share({ kind: 'fendle', id }, elias)
  // A fendle that is already on the device opens even if the server doesn't answer.
  await nora.page.route('**/v1/invitations*', () => {})
  await nora.page.goto(`/fendles/${id}`)
  await nora.page.getByTestId('fendle-page').waitFor({ timeout: 30_000 })

  await visit(mia.page, `/fendles/${id}`)
  await mia.page.getByText('You don’t have this fendle').waitFor()
  expect(await mia.page.getByText(/Trips|nora/i).count()).toBe(0)

  await elias.page.goto(`/fendles/${id}`)
  await button(elias.page, 'Decline').tap()
  await elias.page.getByTestId('home').waitFor()
  expect((await nora.shareOf({ kind: 'fendle', id }, elias))?.state).toBe('declined')

  const ada = `ada.${id}@example.test`
  await nora.share({ kind: 'fendle', id }, { email: ada })
  const { page } = await openApp(new URL(`/fendles/${id}`, nora.page.url()).href)
  await createAccount(page, ada)
  await page.getByTestId('invitation').getByText('Trips').waitFor()

  await visit(elias.page, `/fendle-invitation/${idFrom('00000000-0000-7000-8000-000000000000')}`)
  await elias.page.getByText('This invitation is no longer waiting').waitFor()
})
