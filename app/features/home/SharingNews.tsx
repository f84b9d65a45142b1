import { type EndedShare, unseenEndedSharesRead } from '@fendles/client/reads/sharing/endedShares'
import { type NewReaders, newReadersRead } from '@fendles/client/reads/sharing/newReaders'
import { markEndedShareSeen } from '@fendles/client/writes/sharing/markEndedShareSeen'
import { markNewReadersSeen } from '@fendles/client/writes/sharing/rememberReaders'
import { removeOwnNotes } from '@fendles/client/writes/sharing/removeOwnNotes'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { newReadersWording } from '@fendles/core/sharing/accessWording'
import { lostFendleNotice, noteEndedWording } from '@fendles/core/sharing/endedSharing'
import { homeInvitationLine } from '@fendles/core/sharing/invitations'
import { count } from '@fendles/core/wording/count'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openInvitation } from '../../base/frame/navigation/openInvitation'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'
import { Unfolding } from './Unfolding'

export function SharingNews() {
  const { invitations, isError } = useWaitingInvitations()
  const { data: ended } = useRead(unseenEndedSharesRead())
  const { data: newReaders } = useRead(newReadersRead())
  return (
    <>
      <Unfolding value={isError ? null : homeInvitationLine(invitations)}>
        {({ first, sentence }) => {
          const open = () => openInvitation(first.target.kind, first.shareId)
          return (
            <MessageCard
              kind="receipt"
              text={sentence}
              action={{ label: 'Open', onPress: open }}
              onOpen={open}
              testID="home-invitation"
            />
          )
        }}
      </Unfolding>
      <Unfolding value={ended[0] ?? null}>{(latest) => <Ended share={latest} />}</Unfolding>
      <Unfolding value={newReaders[0] ?? null}>
        {(news) => <NewReadersLine news={news} />}
      </Unfolding>
    </>
  )
}

function NewReadersLine({ news }: { news: NewReaders }) {
  const client = useClient()
  const { fendleId, names } = news
  return (
    <MessageCard
      kind="receipt"
      text={newReadersWording(JSON.parse(names), news)}
      onOpen={() => openFendle(fendleId)}
      onDismiss={() => succeedsOrShowsError(client.write(markNewReadersSeen, fendleId))}
      testID="home-new-readers"
    />
  )
}

function Ended({ share }: { share: EndedShare }) {
  const client = useClient()
  const { kind, reason, owner, notes } = share
  const markSeen = () => succeedsOrShowsError(client.write(markEndedShareSeen, share))
  const { words, takeOffLabel } =
    kind === 'fendle'
      ? lostFendleNotice(share)
      : { words: noteEndedWording(reason, owner, 'a note'), takeOffLabel: null }

  async function takeOff(): Promise<void> {
    const taken = await changeWithMessage({
      change: () => client.write(removeOwnNotes, idFrom<FendleId>(share.id)),
      // No undo, because the person can't put notes on a fendle that they no longer have access to.
      did: `Took ${count(notes, 'note')} off`,
    })
    if (taken) await markSeen()
  }
  return (
    <MessageCard
      kind="receipt"
      text={words}
      action={takeOffLabel ? { label: takeOffLabel, onPress: takeOff } : undefined}
      onDismiss={markSeen}
      testID="home-share-ended"
    />
  )
}
