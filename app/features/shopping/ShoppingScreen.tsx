import { planAddTypedLine, planClearTicked, planTickLine } from '@fendles/core/shopping/linesOfList'
import { planSortAgain, sortOverdueAt } from '@fendles/core/shopping/sortAgain'
import { Button, EmptyState } from '@fendles/design'
import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '../../base/dates/useNow'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useClient } from '../../base/library/useClient'
import { phoneLocale } from '../../base/platform/phoneLocale'
import { useOnline } from '../../base/platform/useOnline'
import { ScreenReady } from '../../base/reports/ScreenReady'
import { useRecipeUnits } from '../../parts/recipes/shown/useRecipeUnits'
import { changeList, removeFromListWithUndo } from '../../parts/shopping/shoppingActions'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import { useShoppingList } from '../../parts/shopping/useShoppingList'
import { GroupHeading } from './GroupHeading'
import { LineRow } from './LineRow'
import { LineSheet } from './LineSheet'
import { ListedRecipeSheet } from './ListedRecipeSheet'
import { ShoppingHead } from './ShoppingHead'
import { type LineGroup, type LineToBuy, shoppingView } from './shoppingView'
import { useGroupedBy } from './useGroupedBy'
import { useKeepTickedInPlace } from './useKeepTickedInPlace'

export function ShoppingScreen() {
  const client = useClient()
  const { data: list, isFetched: isListRead, isError, refetch } = useShoppingList()
  const { units } = useRecipeUnits()
  const { groupedBy, groupBy } = useGroupedBy()
  const { shownBelow, keepPlace } = useKeepTickedInPlace()
  const isOnline = useOnline()
  const now = useNow(list.sources.flatMap((source) => sortOverdueAt(source) ?? []))
  // Wait for both settings, so that lines don't move or change their amounts a moment after they appear.
  const isViewKnown = units !== null && groupedBy !== null
  const isFetched = isListRead && isViewKnown
  const takesLong = useReadWait(!isFetched && !isError && list.lines.length === 0)
  const [opened, setOpened] = useState<{ kind: 'line' | 'recipe'; id: string } | null>(null)

  const groups = isViewKnown
    ? shoppingView(list, {
        groupedBy: list.recipes.length > 0 ? groupedBy : 'aisle',
        units,
        locale: phoneLocale(),
        now: isOnline ? now : null,
        shownBelow,
      })
    : []
  const lines = groups.flatMap((group) => group.lines)
  const ticked = lines.filter(({ isTicked }) => isTicked).length

  function tick({ id: lineId, isTicked }: LineToBuy): void {
    keepPlace(lineId, isTicked)
    void changeList(client, (context) => planTickLine({ lineId, isTicked: !isTicked }, context))
  }
  const clear = () =>
    removeFromListWithUndo(client, { plan: planClearTicked, did: SHOPPING_WORDING.cleared })

  function foot() {
    if (ticked > 0) {
      return (
        <View style={styles.foot}>
          <Button
            kind="secondary"
            label={SHOPPING_WORDING.clearTicked(ticked)}
            onPress={clear}
            testID="shopping-clear"
          />
        </View>
      )
    }
    if (lines.length > 0) return undefined
    if (isError)
      return <CouldNotRead glyph={CartIcon} object={SHOPPING_WORDING.yourList} onRetry={refetch} />
    if (!isFetched) {
      return takesLong ? (
        <EmptyState glyph={CartIcon} headline={SHOPPING_WORDING.arriving} />
      ) : undefined
    }
    const { nothingToBuy, emptyHint } = SHOPPING_WORDING
    return (
      <EmptyState
        glyph={CartIcon}
        headline={nothingToBuy}
        line={emptyHint}
        testID="shopping-empty"
      />
    )
  }

  return (
    <>
      <ScreenReady ready={isFetched} />
      <ScreenFrame
        testID="shopping"
        title={SHOPPING_WORDING.title}
        eyebrow={remainingWording(lines)}
        back="/"
        controls={
          groupedBy !== null &&
          list.recipes.length > 0 && (
            <ViewSwitcher
              segments={[
                { value: 'aisle', label: SHOPPING_WORDING.by.aisle },
                { value: 'recipe', label: SHOPPING_WORDING.by.recipe },
              ]}
              value={groupedBy}
              onSelect={groupBy}
              accessibilityLabel={SHOPPING_WORDING.groupBy}
              testID="shopping-grouped-by"
            />
          )
        }
      >
        <FrameList
          data={groups.flatMap(rowsOf)}
          keyExtractor={({ key }) => key}
          getItemType={({ kind }) => kind}
          head={
            <ShoppingHead
              recipes={list.recipes}
              onOpenRecipe={(id) => setOpened({ kind: 'recipe', id })}
              onAdd={(lines) =>
                changeList(client, (context) =>
                  lines.flatMap((line) => planAddTypedLine(line, context)),
                )
              }
            />
          }
          renderRow={(row) =>
            row.kind === 'heading' ? (
              <GroupHeading
                group={row.group}
                onTryAgain={() => void changeList(client, planSortAgain)}
              />
            ) : (
              <LineRow
                line={row.line}
                isLast={row.isLast}
                onTick={() => tick(row.line)}
                onOpen={() => setOpened({ kind: 'line', id: row.line.id })}
              />
            )
          }
          foot={foot()}
        />
      </ScreenFrame>
      <LineSheet
        line={lines.find(({ id }) => opened?.kind === 'line' && id === opened.id) ?? null}
        aisles={list.aisles}
        onClose={() => setOpened(null)}
      />
      <ListedRecipeSheet
        recipe={
          list.recipes.find(({ id }) => opened?.kind === 'recipe' && id === opened.id) ?? null
        }
        list={list}
        onClose={() => setOpened(null)}
      />
    </>
  )
}

/** Returns ' ' for an empty list, so that the title below doesn't move up. */
function remainingWording(lines: readonly LineToBuy[]): string {
  if (lines.length === 0) return ' '
  const left = lines.filter(({ isTicked }) => !isTicked).length
  return left === 0 ? SHOPPING_WORDING.allBought : SHOPPING_WORDING.left(left)
}

type Row =
  | { kind: 'heading'; key: string; group: LineGroup }
  | { kind: 'line'; key: string; line: LineToBuy; isLast: boolean }

function rowsOf(group: LineGroup): Row[] {
  return [
    { kind: 'heading', key: `${group.kind} ${group.title}`, group },
    ...group.lines.map((line, index) => {
      const isLast = index === group.lines.length - 1
      return { kind: 'line' as const, key: line.id, line, isLast }
    }),
  ]
}

const styles = StyleSheet.create({
  foot: { alignItems: 'center', paddingVertical: space.s6 },
})
