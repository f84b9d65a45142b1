import type { ComponentProps } from 'react'
import { Card } from '../cards/Card'
import { MessageLine } from './MessageLine'

/** A message in a card of its own. */
export function MessageCard(props: ComponentProps<typeof MessageLine>) {
  return (
    <Card padding={0}>
      <MessageLine {...props} />
    </Card>
  )
}
