import type { Inline, NestedBlock, NestedList, TableBlock } from '@fendles/core/note-text/document'
import { itemNumber } from '@fendles/core/note-text/listNumbers'
import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { AnswerInline } from './AnswerInline'

export function AnswerBlocks({ blocks }: { blocks: readonly NestedBlock[] }) {
  return blocks.map((block, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two paragraphs may say the same.
    <AnswerBlock key={index} block={block} />
  ))
}

function AnswerBlock({ block }: { block: NestedBlock }) {
  switch (block.type) {
    case 'paragraph':
      return block.children.length > 0 && <Prose words={block.children} />
    case 'heading':
      return (
        <AppText
          type={block.level <= 2 ? 'headline' : 'name'}
          role="heading"
          aria-level={block.level + 1}
          selectable
        >
          <AnswerInline words={block.children} />
        </AppText>
      )
    case 'list':
      return <AnswerList list={block} />
    case 'quote':
      return (
        <Quote>
          {block.lines.map((words, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same.
            <Prose key={index} words={words} />
          ))}
        </Quote>
      )
    case 'nested-quote':
      return (
        <Quote>
          <AnswerBlocks blocks={block.blocks} />
        </Quote>
      )
    case 'table':
      return <AnswerTable table={block} />
    case 'code':
      return <Code text={block.text} />
    case 'raw':
      return block.reason === 'thematic-break' ? <Rule /> : <Code text={block.source} />
  }
}

function Prose({ words }: { words: readonly Inline[] }) {
  return (
    <AppText type="callout" selectable style={styles.prose}>
      <AnswerInline words={words} />
    </AppText>
  )
}

function AnswerList({ list }: { list: NestedList }) {
  return (
    <View role="list" style={styles.list}>
      {list.items.map(({ checked, children, sublists }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same.
        <View key={index} role="listitem" style={styles.item}>
          <View style={styles.lead}>
            <ItemLead checked={checked} number={itemNumber(list, index)} />
          </View>
          <View style={styles.itemWords}>
            {children.length > 0 && <Prose words={children} />}
            <AnswerBlocks blocks={sublists} />
          </View>
        </View>
      ))}
    </View>
  )
}

function ItemLead({ checked, number }: { checked: boolean | null; number: number | null }) {
  const { secondary } = useTheme().color
  if (checked) return <CheckIcon color={secondary} size={12} />
  if (number === null) return <View style={[styles.dot, { backgroundColor: secondary }]} />
  return (
    <AppText type="callout" color={secondary} tabular style={styles.prose}>
      {`${number}.`}
    </AppText>
  )
}

function Quote({ children }: { children: ReactNode }) {
  const { hairline } = useTheme().color
  return <View style={[styles.quote, { borderColor: hairline }]}>{children}</View>
}

function AnswerTable({ table: { header, rows } }: { table: TableBlock }) {
  const { hairline } = useTheme().color
  return (
    <SideStrip contentContainerStyle={styles.tableRoom}>
      <View role="table" style={styles.table}>
        {[header, ...rows].map((cells, row) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows may say the same.
            key={row}
            role="row"
            style={[styles.row, row > 0 && styles.ruled, { borderColor: hairline }]}
          >
            {cells.map((words, column) => (
              <AppText
                // biome-ignore lint/suspicious/noArrayIndexKey: cells are identified by their column.
                key={column}
                type={row === 0 ? 'subhead' : 'callout'}
                selectable
                style={styles.cell}
              >
                <AnswerInline words={words} />
              </AppText>
            ))}
          </View>
        ))}
      </View>
    </SideStrip>
  )
}

function Code({ text }: { text: string }) {
  const { well } = useTheme().color
  return (
    <View style={[styles.code, { backgroundColor: well }]}>
      <AppText type="footnote" selectable style={styles.codeText}>
        {text}
      </AppText>
    </View>
  )
}

function Rule() {
  return <View style={[styles.rule, { backgroundColor: useTheme().color.hairline }]} />
}

const PROSE = { fontFamily: families.sans, fontSize: 16, lineHeight: 24 }

const styles = StyleSheet.create({
  prose: PROSE,
  list: { gap: space.s1 },
  item: { flexDirection: 'row' },
  lead: {
    paddingRight: space.s1,
    minWidth: 20,
    minHeight: PROSE.lineHeight,
    justifyContent: 'center',
    alignSelf: 'flex-start',
  },
  dot: { width: 5, height: 5, borderRadius: 2.5, marginLeft: 2 },
  itemWords: { flex: 1, gap: space.s1 },
  quote: { borderLeftWidth: 3, paddingLeft: space.s3, gap: 2 },
  tableRoom: { minWidth: '100%' },
  table: { flex: 1 },
  row: { flexDirection: 'row', gap: space.s3, paddingVertical: space.s2 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  cell: { flex: 1, minWidth: 104 },
  code: { borderRadius: radius.sm, padding: space.s3 },
  codeText: { fontFamily: 'Courier' },
  rule: { height: StyleSheet.hairlineWidth, marginVertical: space.s1 },
})
