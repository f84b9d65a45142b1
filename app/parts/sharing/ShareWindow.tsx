import { notesByMemberRead } from '@fendles/client/reads/sharing/sharedNotes'
import {
  fendleContentsLine,
  stillHaveWording,
  stoppedSharingLine,
  stopSharingQuestion,
} from '@fendles/core/sharing/fendleSharing'
import { viewersThroughParent } from '@fendles/core/sharing/people'
import { namesOfShareRows, peopleWithAccess } from '@fendles/core/sharing/shareRows'
import { namesWording } from '@fendles/core/sharing/sharingWording'
import { AppText, Row, SheetShell } from '@fendles/design'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { askDecision } from '../../base/frame/askDecision'
import { useRead } from '../../base/library/useRead'
import { InviteForm } from './InviteForm'
import type { NamedShareTarget } from './openSharing'
import { SharedLink } from './SharedLink'
import { SharePeople } from './SharePeople'
import { tellSharingEnded } from './tellSharingEnded'
import { useShareWindow } from './useShareWindow'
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
  const losing = all.flatMap(({ row, above: parentAccess }) => (row && !parentAccess ? row : []))
  const staying = all.flatMap(({ row, above: parentAccess }) =>
    row && parentAccess ? parentAccess : [],
  )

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
    const names = namesOfShareRows(losing.filter(({ kind }) => kind === 'active'))
    const added = theirNotes
      .filter(({ userId }) => !staying.some((viewer) => viewer.userId === userId))
      .reduce((sum, { notes }) => sum + notes, 0)
    askDecision(stopSharingQuestion({ fendle: name, names, staying, added }), () => void stop())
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

const styles = StyleSheet.create({
  // Shows the old list faded until the server has answered.
  busy: { opacity: 0.4 },
  contents: { marginHorizontal: layout.gutter, marginVertical: layout.titleGap },
})
