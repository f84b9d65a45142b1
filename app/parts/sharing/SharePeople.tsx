import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { removeMemberQuestion, stillHaveWording } from '@fendles/core/sharing/fendleSharing'
import type { Viewer } from '@fendles/core/sharing/people'
import {
  namesOfShareRows,
  type PersonWithAccess,
  type ShareRow,
} from '@fendles/core/sharing/shareRows'
import { fendleNameWording, roleWording } from '@fendles/core/sharing/sharingWording'
import type { MemberRole, ShareTarget } from '@fendles/core/wire/sharing'
import { ACTION } from '@fendles/core/wording/action'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { announce } from '@fendles/design/messages/announce'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useAuth } from '../../base/account/auth'
import { askDecision } from '../../base/frame/askDecision'
import { useClient } from '../../base/library/useClient'
import type { ShareWindowStore, ShareWindowView } from './createShareWindow'
import { openPeople } from './openSharing'
import { PersonLine } from './PersonLine'
import { tellSharingEnded } from './tellSharingEnded'

type Props = {
  target: ShareTarget
  store: ShareWindowStore
  list: ShareWindowView['list']
  /** Everyone in the list except the owner, including people who were invited, declined or left. Empty until loaded. */
  all: readonly PersonWithAccess[]
  /** How many notes each member has put on the fendle. */
  theirNotes: readonly { userId: AccountId; notes: number }[]
}

export function SharePeople({ target, store, list, all, theirNotes }: Props) {
  if (list.status === 'loading') return <PeoplePlaceholder />
  if (list.status === 'failed') {
    const tryAgain = { label: ACTION.tryAgain, onPress: store.retry }
    return <MessageLine kind="failure" text={list.problem} action={tryAgain} />
  }

  /** The focus returns to the person's row before the new role is shown there. */
  async function setRole(row: ShareRow, role: MemberRole): Promise<void> {
    if (await store.setRole(row, role)) announce(`${namesOfShareRows([row])} ${roleWording(role)}`)
  }

  async function remove(row: ShareRow, parentAccess: Viewer | null): Promise<void> {
    const ended = await store.remove(row)
    if (!ended) return
    const did = parentAccess
      ? stillHaveWording([parentAccess])
      : `Removed ${namesOfShareRows([row])}`
    tellSharingEnded({ target, did, shares: [ended], onUndone: store.load })
  }
  const askToRemove = (row: ShareRow, parentAccess: Viewer | null) => {
    const { acceptedUserId, person } = row.share
    const added = theirNotes.find(({ userId }) => userId === acceptedUserId)?.notes ?? 0
    if (added === 0 || parentAccess) return remove(row, parentAccess)
    askDecision(removeMemberQuestion(person?.name ?? row.name, added), () => void remove(row, null))
  }
  const showMenu = ({ name, row, parentAccess }: PersonWithAccess) =>
    showActionMenu(
      [
        ...(row
          ? [
              { label: 'Can edit', run: () => setRole(row, 'editor') },
              { label: 'Can read', run: () => setRole(row, 'reader') },
              {
                label: `Remove ${namesOfShareRows([row])}`,
                isDestructive: true,
                run: () => askToRemove(row, parentAccess),
              },
            ]
          : []),
        ...(parentAccess?.byId
          ? [openParentAction({ ...parentAccess, byId: parentAccess.byId })]
          : []),
      ],
      { title: name },
    )
  return (
    <>
      <SectionLabel label="Who has it" allowWrap />
      <Owner last={all.length === 0} />
      {all.map((person) => {
        const { id, face, name, sub, role } = person
        return (
          <PersonLine
            key={id}
            face={face}
            name={name}
            sub={sub}
            role={role ? roleWording(role) : undefined}
            last={person === all.at(-1)}
            onPress={role ? () => showMenu(person) : undefined}
          />
        )
      })}
    </>
  )
}

/** Access through a parent fendle has to be changed there. */
function openParentAction({ byId: id, byName }: Pick<Viewer, 'byName'> & { byId: FendleId }) {
  const name = fendleNameWording(byName, 'A fendle')
  return {
    label: `People of ${name}`,
    run: () => openPeople({ target: { kind: 'fendle', id }, name }),
  }
}

function Owner({ last }: { last: boolean }) {
  const { userId } = useClient()
  const person = useAuth()
  if (userId === null || person === null) return null
  const face = { id: userId, name: person.fullName || person.emailAddress }
  return <PersonLine face={face} name="You" role={roleWording('owner')} last={last} />
}

function PeoplePlaceholder() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={2} />
}
