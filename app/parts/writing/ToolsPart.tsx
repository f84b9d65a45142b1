import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { AppText } from '@fendles/design'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useOnline } from '../../base/platform/useOnline'
import { AskField } from './AskField'
import { type AiTarget, aiTargetAccessibilityLabel, aiTargetLine } from './aiTarget'
import type { WritingRequest } from './runWritingTool'
import { TilePair, ToolTile } from './ToolTile'
import { AI_GRID_TOOLS, AI_PRIMARY_TOOLS } from './writingTools'

type Props = {
  target: AiTarget
  running: WritingRequest | null
  isAiOff: boolean
  description: string
  onDescribe(description: string): void
  onRun(request: WritingRequest): void
  onOpenSettings(): void
}

export function ToolsPart({
  target,
  running,
  isAiOff,
  description,
  onDescribe,
  onRun,
  onOpenSettings,
}: Props) {
  const { secondary } = useTheme().color
  const isOffline = !useOnline()
  const isDescribed = running?.instruction !== undefined

  if (isAiOff) {
    const action = { label: ACTION.openSettings, onPress: onOpenSettings }
    return <MessageLine kind="failure" text={AI_OFF} action={action} testID="ai-off" />
  }
  const tile = (tool: WritingRequest['action'], isWide = false) => {
    const isRunning = running?.action === tool && !isDescribed
    const state = isOffline || running ? 'inert' : 'ready'
    return (
      <ToolTile
        key={tool}
        tool={tool}
        isWide={isWide}
        state={isRunning ? 'working' : state}
        onPress={() => onRun({ action: tool })}
      />
    )
  }
  return (
    <View style={styles.part}>
      <AppText
        type="footnote"
        color={secondary}
        numberOfLines={2}
        aria-label={aiTargetAccessibilityLabel(target)}
        style={styles.line}
      >
        {aiTargetLine(target)}
      </AppText>
      <View style={styles.tiles}>{AI_PRIMARY_TOOLS.map((tool) => tile(tool, true))}</View>
      <View style={styles.tiles}>
        {AI_GRID_TOOLS.map((pair) => (
          <TilePair key={pair[0]}>{pair.map((tool) => tile(tool))}</TilePair>
        ))}
      </View>
      <AskField
        placeholder="Describe your change"
        value={description}
        onChange={onDescribe}
        onSend={(instruction) => onRun({ action: 'rewrite', instruction })}
        busy={isDescribed}
        disabled={isOffline || running !== null}
      />
      {isOffline && (
        <AppText type="footnote" color={secondary} role="status" style={styles.line}>
          Needs a connection
        </AppText>
      )}
    </View>
  )
}

const AI_OFF = aiOff.needs('Writing tools', { plural: true })

const styles = StyleSheet.create({
  part: { gap: space.s2, paddingVertical: space.s2 },
  line: { paddingHorizontal: layout.gutter, paddingBottom: space.s1 },
  tiles: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
  },
})
