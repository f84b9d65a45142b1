import { openUnfiledNotes } from '@fendles/app/base/frame/navigation/openNoteList'
import { openSharedWithMe } from '@fendles/app/base/frame/navigation/openSharedWithMe'
import { useRead } from '@fendles/app/base/library/useRead'
import { useUnfiledCount } from '@fendles/app/parts/notes/list/useUnfiledCount'
import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { senderFace } from '@fendles/app/parts/sharing/WaitingInvitations'
import { sharersRead } from '@fendles/client/reads/sharing/sharedNotes'
import { asFace } from '@fendles/core/sharing/people'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families, trackingPx } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import type { LevelPaneProps } from '../LevelPaneProps'

type Props = Pick<LevelPaneProps, 'level' | 'onToggleEmptyFold' | 'onCreateFendle'>

export function LevelFooter({ level, onToggleEmptyFold, onCreateFendle }: Props) {
  const { color } = useTheme()
  const { emptyFold } = level
  const empty = count(emptyFold.count, 'empty fendle')
  const isTopLevel = level.parentId === null
  const isSearching = level.query.trim() !== ''
  return (
    <View style={styles.footer}>
      {isTopLevel && !isSearching && <UnfiledRow />}
      {emptyFold.count > 0 && (
        <PlainPressable
          target="row"
          aria-expanded={emptyFold.isOpen}
          aria-label={empty}
          onPress={onToggleEmptyFold}
          style={styles.row}
        >
          <FooterText text={emptyFold.isOpen ? 'Hide empty fendles' : empty} />
        </PlainPressable>
      )}
      {!isSearching && (
        <>
          <View style={[styles.line, { backgroundColor: color.hairline }]} />
          <PlainPressable
            target="row"
            onPress={onCreateFendle}
            testID="new-fendle"
            style={styles.row}
          >
            <CapturePlusIcon color={color.secondary} size={icon.row} />
            <FooterText text="New fendle" />
          </PlainPressable>
          {isTopLevel && (
            <>
              <View style={[styles.line, { backgroundColor: color.hairline }]} />
              <SharedWithMeRow />
            </>
          )}
        </>
      )}
    </View>
  )
}

function UnfiledRow() {
  const { secondary } = useTheme().color
  const notes = useUnfiledCount()
  if (notes === 0) return null
  const howMany = count(notes, 'note')
  return (
    <PlainPressable
      target="row"
      aria-label={`Unfiled, ${howMany}`}
      onPress={openUnfiledNotes}
      testID="unfiled"
      style={styles.doorRow}
    >
      <FooterText text="Unfiled" />
      <AppText type="footnote" color={secondary}>
        {howMany}
      </AppText>
    </PlainPressable>
  )
}

function SharedWithMeRow() {
  const { isOn, invitations } = useWaitingInvitations()
  const { data: sharers } = useRead(isOn ? sharersRead() : null)
  const { secondary } = useTheme().color
  if (!isOn) return null
  const all = [...sharers.map(asFace), ...invitations.map(({ owner }) => senderFace(owner))]
  const people = all.filter(({ id }, index) => all.findIndex((one) => one.id === id) === index)
  const howMany = people.length === 1 ? '1 person' : `${people.length} people`
  const label = people.length > 0 ? `Shared with me, ${howMany}` : 'Shared with me'
  return (
    <PlainPressable
      target="row"
      aria-label={label}
      onPress={openSharedWithMe}
      testID="shared-with-me"
      style={styles.doorRow}
    >
      <FooterText text="Shared with me" />
      {people.length > 0 && (
        <View style={styles.people}>
          <FaceStack people={people} spokenLabel={howMany} />
          <AppText type="footnote" color={secondary}>
            {howMany}
          </AppText>
        </View>
      )}
    </PlainPressable>
  )
}

function FooterText({ text }: { text: string }) {
  return (
    <AppText
      color={useTheme().color.secondary}
      maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
      style={styles.text}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  footer: { paddingHorizontal: layout.gutter },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  line: { height: StyleSheet.hairlineWidth },
  doorRow: { minHeight: 52, justifyContent: 'center', gap: space.s1, paddingVertical: space.s3 },
  people: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  text: {
    flexShrink: 1,
    fontFamily: families.chivo,
    fontSize: 20,
    lineHeight: 26,
    letterSpacing: trackingPx(20),
  },
})
