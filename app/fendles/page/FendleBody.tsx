import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { FrameList } from '../../frame/chrome/FrameList'
import { monthWords } from '../../notes/list/noteMeta'
import { fendlePigment } from '../fendlePigment'
import { type Fendle, useFendleTree } from '../fendleReads'
import { EmptyFendle } from './EmptyFendle'
import { FendleBodyHead } from './FendleBodyHead'
import { FendleBodyRow } from './FendleBodyRow'
import { FendleReading } from './FendleReading'
import { lensChips } from './fendleBody'
import type { FendlePageState } from './useFendlePage'
import type { FendleView } from './useFendleView'

type Props = { fendle: Fendle; view: FendleView; page: FendlePageState }

/** All that is in a fendle, as one long list. */
export function FendleBody({ fendle, view, page }: Props) {
  const { data: tree } = useFendleTree()
  const { lens, setLens, onlyHere, setOnlyHere, items, read } = page
  const { content } = read
  const takesLong = useReadWait(read.isOpening)
  const pigment = fendlePigment(tree, fendle.id)

  function whatStandsForRows() {
    if (items.length > 0) return undefined
    if (read.isError)
      return (
        <NotRead
          glyph={FendlesIcon}
          object="this fendle"
          line="Nothing has been lost."
          onRetry={read.refetch}
        />
      )
    if (read.isOpening) return takesLong ? <FendleReading /> : undefined
    return (
      <EmptyFendle
        fendleId={fendle.id}
        name={fendle.name}
        lens={lens}
        onlyHere={onlyHere}
        onShowAll={() => {
          setLens('all')
          setOnlyHere(false)
        }}
      />
    )
  }

  return (
    <FrameList
      data={items}
      extraData={view}
      keyExtractor={({ key }) => key}
      getItemType={({ kind }) => kind}
      onEndReached={read.readMore}
      placeWords={(item) =>
        item.kind === 'note' ? monthWords(item.note.createdAt, content.tz) : null
      }
      head={
        <FendleBodyHead
          fendle={fendle}
          pigment={pigment}
          view={view}
          chips={lensChips(content, lens)}
          lens={lens}
          onLens={setLens}
          onlyHere={onlyHere}
          onOnlyHere={setOnlyHere}
        />
      }
      foot={whatStandsForRows()}
      renderRow={(item) => (
        <FendleBodyRow item={item} view={view} now={content.now} tz={content.tz} onLens={setLens} />
      )}
    />
  )
}
