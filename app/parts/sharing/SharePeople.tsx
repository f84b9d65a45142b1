import type { AccountId } from '@fendles/core/ids/recordId'
import { removeMemberQuestion } from '@fendles/core/sharing/fendleSharing'
import { asFace } from '@fendles/core/sharing/people'
import { namesOfShareRows, type ShareRow } from '@fendles/core/sharing/shareRows'
import { roleWording } from '@fendles/core/sharing/sharingWording'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { ACTION } from '@fendles/core/wording/action'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useAuth } from '../../base/account/auth'
import { askDecision } from '../../base/frame/askDecision'
import { useClient } from '../../base/library/useClient'
import type { ShareWindow, ShareWindowView } from './createShareWindow'
import { PersonLine } from './PersonLine'
import { tellSharingEnded } from './tellSharingEnded'

type Props = {
  target: ShareTarget
  people: ShareWindow
  list: ShareWindowView['list']
  /** How many each member put on the fendle. */
  theirNotes: readonly { userId: AccountId; notes: number }[]
}

/** One line for each person, with the menu that changes what they may do. */
export function SharePeople({ target, people, list, theirNotes }: Props) {
  if (list.status === 'loading') return <PeopleToCome />
  if (list.status === 'failed') {
    const tryAgain = { label: ACTION.tryAgain, onPress: people.load }
    return <MessageLine kind="failure" text={list.problem} action={tryAgain} />
  }

  async function remove(row: ShareRow): Promise<void> {
    const ended = await people.remove(row)
    if (!ended) return
    const did = `Removed ${namesOfShareRows([row])}`
    tellSharingEnded({ target, did, shares: [ended], onUndone: people.load })
  }
  const askToRemove = (row: ShareRow) => {
    const { acceptedUserId, person } = row.share
    const added = theirNotes.find(({ userId }) => userId === acceptedUserId)?.notes ?? 0
    if (added === 0) return remove(row)
    askDecision(removeMemberQuestion(person?.name ?? row.name, added), () => void remove(row))
  }
  const showMenu = (row: ShareRow) =>
    showActionMenu(
      [
        { label: 'Can edit', run: () => people.setRole(row, 'editor') },
        { label: 'Can read', run: () => people.setRole(row, 'reader') },
        {
          label: `Remove ${namesOfShareRows([row])}`,
          isDestructive: true,
          run: () => askToRemove(row),
        },
      ],
      { title: row.name },
    )
  return (
    <>
      <SectionLabel label="Who has it" allowWrap />
      <Owner last={list.rows.length === 0} />
      {list.rows.map((row, index) => {
        const isLive = list.live.includes(row)
        return (
          <PersonLine
            key={row.id}
            face={row.face}
            name={row.name}
            sub={row.sub}
            role={isLive ? roleWording(row.role) : undefined}
            last={index === list.rows.length - 1}
            onPress={isLive ? () => showMenu(row) : undefined}
          />
        )
      })}
    </>
  )
}

function Owner({ last }: { last: boolean }) {
  const { userId } = useClient()
  const person = useAuth()
  if (userId === null || person === null) return null
  const face = asFace({ userId, name: person.fullName || person.emailAddress, pictureUrl: null })
  return <PersonLine face={face} name="You" role={roleWording('owner')} last={last} />
}

function PeopleToCome() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={2} />
}
