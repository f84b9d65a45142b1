import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useFrameInsets } from '../../base/frame/chrome/useFrameInsets'

export function DaysNotLoadedNotice({ onRetry }: { onRetry(): void }) {
  const { top } = useFrameInsets()
  return (
    <View style={[styles.place, { top: top + space.s2 }]}>
      <Card>
        <MessageLine
          kind="failure"
          text={failure({ verb: 'read', object: 'all of these days' })}
          action={{ label: ACTION.tryAgain, onPress: onRetry }}
        />
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: layout.gutter, right: layout.gutter },
})
