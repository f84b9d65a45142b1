import { AppText, ListGroup, Row } from '@fendles/design'
import { FendlesIcon, NotesKindIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { useSharedByMe } from './useSharedByMe'

export function SharedByMe() {
  const { secondary } = useTheme().color
  const { shared, isFetched, isError, refetch } = useSharedByMe()
  if (isError && shared.length === 0)
    return <CouldNotRead glyph={ShareIcon} object="what you share" onRetry={refetch} />
  if (!isFetched) return null
  return (
    <View>
      <SectionLabel label="You share" allowWrap />
      {shared.length === 0 && (
        <AppText type="callout" color={secondary} style={styles.nothing}>
          Nothing yet. To share a note or fendle, open its menu and choose “Share…”.
        </AppText>
      )}
      {shared.length > 0 && (
        <ListGroup testID="shared-by-me">
          {shared.map(({ id, kind, name, fact, open }) => {
            const Glyph = kind === 'note' ? NotesKindIcon : FendlesIcon
            return (
              <Row
                key={id}
                lead={<Glyph color={secondary} size={icon.row} />}
                title={name}
                fact={fact}
                chevron
                last={id === shared.at(-1)?.id}
                onPress={open}
              />
            )
          })}
        </ListGroup>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ nothing: { marginHorizontal: layout.gutter } })
