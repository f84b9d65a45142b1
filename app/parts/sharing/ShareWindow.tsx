import { notesByMemberRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { rememberInvitation } from '@fendles/client/writes/sharing/rememberInvitation'
import { share_people } from '@fendles/core/schema/sharingTables'
import {
  fendleContentsLine,
  stillHaveWording,
  stoppedSharingLine,
  stopSharingQuestion,
} from '@fendles/core/sharing/fendleSharing'
import { viewersThroughParent } from '@fendles/core/sharing/people'
import { namesOfShareRows, peopleWithAccess } from '@fendles/core/sharing/shareRows'
import { namesWording } from '@fendles/core/sharing/sharingWording'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { AppText, Row, SheetShell } from '@fendles/design'
import { CopyIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { PUBLIC_APP_ORIGIN } from '../../base/config/buildConfig'
import { askDecision } from '../../base/frame/askDecision'
import { copyText } from '../../base/frame/copyText'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { phoneClient } from '../../base/library/phoneClient'
import { useRead } from '../../base/library/useRead'
import { network } from '../../base/platform/network'
import { canShare, shareLink } from '../../base/platform/share-sheet/shareLink'
import { createShareWindow } from './createShareWindow'
import { InviteForm } from './InviteForm'
import type { NamedShareTarget } from './openSharing'
import { SharePeople } from './SharePeople'
import { reloadSharing } from './sharingQueries'
import { tellSharingEnded } from './tellSharingEnded'
import { useViewers } from './useTargetPeople'

type Props = NamedShareTarget & { onClose(): void }

export function ShareWindow({ target, name, onClose }: Props) {
  const { danger, secondary } = useTheme().color
  const { store, view } = useShareWindow(target)
  const { data: theirNotes } = useRead(
    target.kind === 'fendle' ? notesByMemberRead(target.id) : null,
  )
  const { list, isBusy, problem } = view
  const { data: viewers } = useViewers(target)
  const all =
    list.status === 'ready' ? peopleWithAccess(list.rows, viewersThroughParent(viewers)) : []
  // If sharing stops here, people with access through a parent fendle keep it.
  const losing = all.flatMap(({ row, parentAccess }) => (row && !parentAccess ? row : []))
  const staying = all.flatMap(({ row, parentAccess }) => (row && parentAccess ? parentAccess : []))

  async function stop(): Promise<void> {
    const who = namesWording(namesOfShareRows(losing))
    const did = losing.length > 0 ? stoppedSharingLine(who) : stillHaveWording(staying)
    const stopped = await store.stop()
    if (!stopped) return
    onClose()
    const { removed: shares, endingId } = stopped
    tellSharingEnded({ target, did, shares, stopped: { endingId, who } })
  }
  const askToStop = () => {
    const members = losing.filter(({ kind }) => kind === 'active')
    const shares = list.status === 'ready' ? list.shares : []
    // Others got access through another fendle, where sharing continues and their notes stay.
    const leavingNotes = theirNotes.filter(
      ({ userId }) =>
        shares.some(({ acceptedUserId }) => acceptedUserId === userId) &&
        !staying.some((viewer) => viewer.userId === userId),
    )
    const question = stopSharingQuestion({
      fendle: name,
      names: namesOfShareRows(members),
      staying,
      added: leavingNotes.reduce((sum, { notes }) => sum + notes, 0),
      // People who left earlier may still have notes on the fendle.
      addedByOthers: leavingNotes.some(
        ({ userId }) => !members.some(({ share }) => share.acceptedUserId === userId),
      ),
    })
    askDecision(question, () => void stop())
  }
  return (
    <SheetShell title={`Share “${name}”`} onClose={onClose} testID="share-window">
      <InviteForm store={store} problem={problem} />
      {list.status === 'ready' && list.contents && (
        <AppText type="footnote" color={secondary} style={styles.contents}>
          {fendleContentsLine(list.contents)}
        </AppText>
      )}
      <View style={isBusy && styles.busy}>
        <SharePeople {...{ target, store, list, all, theirNotes }} />
      </View>
      <SharedLink target={target} />
      {losing.length + staying.length > 0 && (
        <>
          <SheetSectionRule />
          <Row title="Stop sharing" titleColor={danger} last onPress={askToStop} />
        </>
      )}
    </SheetShell>
  )
}

function useShareWindow(target: ShareTarget) {
  const [store] = useState(() =>
    createShareWindow(target, {
      ...sharingApi,
      async invite(...invitation) {
        const client = phoneClient()
        await client.write(rememberInvitation, await sharingApi.invite(...invitation))
      },
      sendChanges: () => phoneClient().flush(),
      failureOf: sharingFailureOf,
      onChanged: reloadSharing,
    }),
  )
  useEffect(() => {
    void store.load()
    const stops = [
      network.subscribe(() => network.isOnline() && store.retry()),
      // Somebody may accept an invitation or leave while the sheet is open.
      phoneClient().db.onChange([share_people.name], () => void store.load()),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [store])
  return { store, view: useSyncExternalStore(store.subscribe, store.get) }
}

const LINK_PATHS = { note: '/note/', fendle: '/fendles/' }

function SharedLink({ target: { kind, id } }: { target: ShareTarget }) {
  const { secondary } = useTheme().color
  // Null in builds without a configured web address.
  const link =
    PUBLIC_APP_ORIGIN && new URL(LINK_PATHS[kind] + encodeURIComponent(id), PUBLIC_APP_ORIGIN).href
  return (
    <>
      <SectionLabel label="Tell them" allowWrap />
      <AppText type="footnote" color={secondary} style={styles.about}>
        Fendles doesn’t send an email. They’ll see your invitation on Home in their app. A link
        takes them there too. It only works for people you’ve invited.
      </AppText>
      {link && (
        <Row
          lead={<CopyIcon color={secondary} size={icon.row} />}
          title="Copy link"
          last={!canShare}
          onPress={() => copyText(link, { did: 'Link copied', object: 'that link' })}
        />
      )}
      {link && canShare && (
        <Row
          lead={<ShareIcon color={secondary} size={icon.row} />}
          title="Send link"
          last
          onPress={() => succeedsOrShowsError(shareLink(link), 'Couldn’t share that link')}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  // Shows the old list faded until the server has answered.
  busy: { opacity: 0.4 },
  contents: { marginHorizontal: layout.gutter, marginVertical: layout.titleGap },
  about: { marginHorizontal: layout.gutter },
})
