import { type Invitation, invitationName, waitingRowSub } from '@fendles/core/sharing/invitations'
import type { PersonFace } from '@fendles/core/sharing/people'
import { ListGroup, Row } from '@fendles/design'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { View } from 'react-native'
import { openInvitation } from '../../base/frame/navigation/openInvitation'
import { Face } from './Face'

export function WaitingInvitations({ invitations }: { invitations: readonly Invitation[] }) {
  if (invitations.length === 0) return null
  return (
    <View>
      <SectionLabel label="Waiting for you" allowWrap />
      <ListGroup testID="waiting-invitations">
        {invitations.map((invitation) => {
          const { shareId, target, owner } = invitation
          return (
            <Row
              key={shareId}
              lead={<Face person={senderFace(owner)} />}
              title={invitationName(invitation)}
              fact={waitingRowSub(invitation)}
              chevron
              last={invitation === invitations.at(-1)}
              onPress={() => openInvitation(target.kind, shareId)}
            />
          )
        })}
      </ListGroup>
    </View>
  )
}

export function senderFace({ id, email, person }: Invitation['owner']): PersonFace {
  return { id, name: person.name ?? email }
}
