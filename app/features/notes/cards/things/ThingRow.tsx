import { openLink } from '@fendles/app/base/links/openLink'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { useNotePageActions } from '../../pageActions'
import { CardRow } from '../kit/CardRow'
import { PlusButton } from '../kit/PlusButton'
import { ThingPicture } from './ThingPicture'
import { type ThingAction, thingActions } from './thingActions'
import { thingCardMenu } from './thingCardMenu'
import type { ThingView } from './thingView'

type Props = {
  view: ThingView
  lead?: ReactNode
  onAction(action: ThingAction, view: ThingView): void
  last: boolean
}

export function ThingRow({ view, lead, onAction, last }: Props) {
  const { thing, title, mention, spokenLabel } = view
  const { tap, trailing, menu } = thingActions(view)
  return (
    <CardRow
      label={spokenLabel}
      lead={lead ?? <ThingPicture view={view} style={styles.picture} />}
      trailing={
        trailing && (
          <Trailing action={trailing} title={title} onPress={() => onAction(trailing, view)} />
        )
      }
      foot={mention && <MentionStamp {...mention} />}
      menu={() => thingCardMenu(view, menu, onAction)}
      onPress={tap ? () => onAction(tap, view) : undefined}
      last={last}
      testID={`thing-${thing.key}`}
    >
      <AppText type="subhead" numberOfLines={2}>
        {title}
      </AppText>
      {/* The reason why a thing hasn't been looked up yet may need two lines. */}
      <SecondLine {...view.line} lines={view.state === 'looking' ? 2 : 1} />
    </CardRow>
  )
}

function SecondLine({ lead, text, lines }: ThingView['line'] & { lines: number }) {
  const { ink, secondary } = useTheme().color
  if (!lead && !text) return null
  return (
    <AppText type="footnote" color={secondary} numberOfLines={lines}>
      {lead && (
        <AppText type="footnote" color={ink}>
          {lead}
        </AppText>
      )}
      {lead && text && ' · '}
      {text}
    </AppText>
  )
}

type TrailingProps = {
  action: 'add' | 'search' | 'copy' | 'settings'
  title: string
  onPress(): void
}

function Trailing({ action, title, onPress }: TrailingProps) {
  switch (action) {
    case 'add':
      return <PlusButton label={`Add to note: ${title}`} onPress={onPress} />
    case 'search':
      return <ActionPill label="Search" accessibilityLabel={`Search: ${title}`} onPress={onPress} />
    case 'copy':
      return <ActionPill label="Copy" accessibilityLabel="Copy password" onPress={onPress} />
    case 'settings':
      return <ActionPill label={ACTION.openSettings} onPress={onPress} />
  }
}

/** Plays the moment in the note's video at which the thing is mentioned. */
function MentionStamp({ link, label, spokenLabel }: NonNullable<ThingView['mention']>) {
  const { accent } = useTheme().color
  const { seekSource } = useNotePageActions()
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="chip"
      onPress={() => seekSource(link) || void openLink(link)}
      aria-label={spokenLabel}
      style={styles.stamp}
    >
      <AppText type="footnote" color={accent}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const PICTURE_WIDTH = 72

const styles = StyleSheet.create({
  picture: { width: PICTURE_WIDTH, height: 48 },
  stamp: {
    alignSelf: 'flex-start',
    marginLeft: layout.cardPadding + PICTURE_WIDTH + space.s3,
    marginTop: -space.s2,
    paddingBottom: space.s3,
  },
})
