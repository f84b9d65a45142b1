import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { ListGroup, Row } from '@fendles/design'
import type { Href } from 'expo-router'
import { Section } from '../Section'

type Tool = { title: string; fact: string; address: Href }

const WITH_LIBRARY: Tool[] = [
  { title: 'Note cards', fact: 'Designs, on your own notes', address: '/dev/note-cards' },
  { title: 'Phone', fact: 'Fill and change its calendar', address: '/dev/phone' },
  { title: 'Writes', fact: 'Change your library, to test sync', address: '/dev/writes' },
  { title: 'Console', fact: 'Home, with the library in the console', address: '/dev/console' },
]

const WITHOUT_LIBRARY: Tool[] = [
  { title: 'Share sheet', fact: 'As it lies over another app', address: '/dev/share-sheet' },
  {
    title: 'Edge states',
    fact: 'What shows when something is missing',
    address: '/dev/edge-states',
  },
  { title: 'Two editors', fact: 'One note, and a connection to cut', address: '/dev/editor' },
]

/** Links to developer pages that need the whole screen. */
export function ToolsPage() {
  return (
    <>
      <Section title="With your library">
        <Tools tools={WITH_LIBRARY} />
      </Section>
      <Section title="Without a library">
        <Tools tools={WITHOUT_LIBRARY} />
      </Section>
    </>
  )
}

function Tools({ tools }: { tools: Tool[] }) {
  return (
    <ListGroup>
      {tools.map(({ title, fact, address }) => (
        <Row
          key={title}
          title={title}
          fact={fact}
          chevron
          last={title === tools.at(-1)?.title}
          onPress={() => openPage(address)}
        />
      ))}
    </ListGroup>
  )
}
