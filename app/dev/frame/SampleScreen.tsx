import { HeaderControl, ListGroup, Row } from '@fendles/design'
import { MoreIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { showMessage } from '../../base/frame/appMessage'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openPage } from '../../base/frame/navigation/openPage'
import { ScreenFrame } from '../../base/frame/ScreenFrame'

const notes = Array.from({ length: 40 }, (_, index) => `Note ${index + 1}`)

type Props = { title: string; isPushed?: boolean }

export function SampleScreen({ title, isPushed = false }: Props) {
  const [isBroken, setIsBroken] = useState(false)
  if (isBroken) throw new Error('This sample fails on purpose.')
  const offer = { label: 'Undo', onPress: () => {} }
  const say = () => showMessage({ kind: 'receipt', text: 'Moved 3 tasks', action: offer })
  return (
    <ScreenFrame
      title={title}
      eyebrow={isPushed ? 'HOME ›' : undefined}
      back={isPushed ? '/dev/frame' : undefined}
      controls={
        <HeaderControl
          glyph={isPushed ? MoreIcon : SearchIcon}
          label={isPushed ? 'More' : 'Search'}
          onPress={say}
        />
      }
    >
      <FrameScroll>
        <ListGroup>
          <Row title="Show a message" onPress={say} />
          <Row chevron title="Open a page" onPress={() => openPage('/dev/frame-page')} />
          <Row last title="Fail to draw" onPress={() => setIsBroken(true)} />
        </ListGroup>
        <ListGroup>
          {notes.map((note) => (
            <Row key={note} title={note} fact="From a long list" last={note === notes.at(-1)} />
          ))}
        </ListGroup>
      </FrameScroll>
    </ScreenFrame>
  )
}
