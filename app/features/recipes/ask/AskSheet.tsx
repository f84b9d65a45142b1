import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { ConversationRows } from '@fendles/app/parts/chat/ConversationRows'
import { ChatComposer } from '@fendles/app/parts/chat/composer/ChatComposer'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { AppText, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { recipeFieldKey, useRecipeConversation } from './useRecipeConversation'

type Props = {
  opened: OpenedRecipe
  /** The amounts as the person sees them, so that answers use the same ones. */
  view: ChatRecipeView
  visible: boolean
  onClose(): void
}

export function AskSheet({ visible, ...props }: Props) {
  return (
    <AppSheet visible={visible} onClose={props.onClose} snapPoints={['85%']} hideHandle>
      <RecipeConversation {...props} />
    </AppSheet>
  )
}

function RecipeConversation({ opened, view, onClose }: Omit<Props, 'visible'>) {
  const { thingId, name } = opened.thing
  const { conversation, hasBegun, isStarting, ask } = useRecipeConversation(thingId, view)
  const isAiOff = useAiConsent() === 'off'
  return (
    <SheetShell
      title={name}
      onClose={onClose}
      pinned={
        <View style={styles.field}>
          {isAiOff ? (
            <AiOff onClose={onClose} />
          ) : (
            <ChatComposer
              draftKey={recipeFieldKey(thingId)}
              onSend={ask}
              isSending={isStarting || conversation.isSending}
              onStop={conversation.isSending ? conversation.stop : undefined}
              canQueue={hasBegun}
              placeholder={RECIPE_WORDING.ask}
            />
          )}
        </View>
      }
      testID="recipe-ask-sheet"
    >
      <View style={styles.rows}>
        {/* `onAsk` is for pages that scroll to the new answer. */}
        {hasBegun && <ConversationRows conversation={conversation} onAsk={() => {}} />}
      </View>
    </SheetShell>
  )
}

function AiOff({ onClose }: { onClose(): void }) {
  const { secondary } = useTheme().color
  const openSettings = () => {
    onClose()
    afterSheetDismissed(openAiSettings)
  }
  return (
    <View style={styles.off}>
      <AppText type="callout" color={secondary} style={styles.offWords}>
        {RECIPE_WORDING.aiOff}
      </AppText>
      <TextButton label={RECIPE_WORDING.openSettings} inset={false} onPress={openSettings} />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flexDirection: 'row', paddingHorizontal: layout.gutter, paddingBottom: space.s3 },
  rows: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
  off: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s3 },
  offWords: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
})
