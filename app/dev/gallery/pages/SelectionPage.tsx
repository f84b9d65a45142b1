import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { ListActions, useListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { selectionBarState } from '@fendles/design/selection/selectionBar'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const rows = ['Plum tart', 'Garden plan', 'Letter to Ada'].map((title) => ({ id: title, title }))
type Row = (typeof rows)[number]

export function SelectionPage({ report }: GalleryPageProps) {
  const bar = (selection: Selection, picked: Row[]) => {
    const state = selectionBarState({
      count: selection.count,
      allSelected: selection.count === rows.length,
    })
    return (
      <View style={styles.bar}>
        <AppText type="caption" style={styles.count}>
          {state.kind === 'visible' ? state.countLabel : 'Pick rows'}
        </AppText>
        <Button kind="tertiary" label="All" onPress={selection.selectAll} />
        <Button
          kind="tertiary"
          label="Done"
          onPress={() => {
            report(`picked: ${picked.map(({ title }) => title).join(', ')}`)
            selection.exit()
          }}
        />
      </View>
    )
  }
  return (
    <Section title="A list whose rows can be picked">
      <ListSelection rows={rows} owner="gallery" actions={bar}>
        <ListActions.Consumer>{(shown) => shown}</ListActions.Consumer>
        <View style={styles.menu}>
          <ListSelectionMenu />
        </View>
        <View style={styles.fullWidth}>
          {rows.map(({ id, title }) => (
            <HoldableRow key={id} id={id} title={title} report={report} />
          ))}
        </View>
        <View style={styles.tiles}>
          {rows.map(({ id, title }) => (
            <SelectableRow key={id} id={id} label={title} overlay>
              <Card label={title} onPress={() => report(title)}>
                <View style={styles.tile} />
              </Card>
            </SelectableRow>
          ))}
        </View>
      </ListSelection>
    </Section>
  )
}

function HoldableRow({ id, title, report }: Row & Pick<GalleryPageProps, 'report'>) {
  const select = useListSelectionEntry()
  return (
    <DenseRow
      title={title}
      meta="Hold to pick"
      selectionId={id}
      onPress={() => report(`row: ${title}`)}
      onLongPress={() => select?.(id)}
    />
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: space.s2, minHeight: 48 },
  menu: { alignItems: 'flex-end' },
  fullWidth: { marginHorizontal: -layout.gutter },
  count: { marginRight: 'auto' },
  tiles: { flexDirection: 'row', gap: layout.gridGap },
  tile: { width: 48, height: 32 },
})
