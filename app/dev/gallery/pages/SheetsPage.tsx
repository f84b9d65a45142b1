import { showMessage } from '@fendles/app/base/frame/appMessage'
import { overflowMenuRows } from '@fendles/core/things/overflowMenu'
import { ListGroup, Row, SheetShell } from '@fendles/design'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { DocumentOverflowSheet } from '@fendles/design/sheets/DocumentOverflowSheet'
import { DuplicateSaveSheet } from '@fendles/design/sheets/DuplicateSaveSheet'
import { footerButtonState } from '@fendles/design/sheets/footerStates'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { textStyle } from '@fendles/design/type/typeScale'
import { type ReactNode, useState } from 'react'
import { StyleSheet } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

type SampleProps = GalleryPageProps & { close(): void }

const BOOK_MENU = overflowMenuRows({ kind: 'book', hasLink: true, canEdit: true })

const SHEETS_WITHOUT_HANDLE: Record<string, (props: SampleProps) => ReactNode> = {
  'Filter sheet': ({ report, close }) => (
    <SheetShell
      title="Filter"
      headerAction={{ label: 'Reset', onPress: () => report('reset') }}
      buttons={[{ ...footerButtonState(12), onPress: close }]}
    >
      <Rows titles={['Notes', 'Recipes']} />
      <SheetSectionRule />
      <Rows titles={['This week']} />
    </SheetShell>
  ),
  'Sheet without results': ({ close }) => (
    <SheetShell
      title="Filter"
      buttons={[{ ...footerButtonState(0), onPress: close }]}
      onClose={close}
    >
      <Rows titles={['Podcasts']} />
    </SheetShell>
  ),
  'Long sheet': ({ close }) => (
    <SheetShell
      title="Calendars"
      buttons={[{ label: 'Show calendars', onPress: close }]}
      onClose={close}
    >
      <Rows titles={Array.from({ length: 20 }, (_, index) => `Row ${index + 1}`)} />
    </SheetShell>
  ),
}

const SHEETS_WITH_HANDLE: Record<string, (props: SampleProps) => ReactNode> = {
  'Fendle sheet': (props) => <FendleSheet {...props} />,
  'Consequence sheet': ({ close }) => (
    <SheetShell
      variant="question"
      title="Delete Café Nord?"
      buttons={[
        { label: 'Delete', onPress: close },
        { label: 'Keep it', variant: 'secondary', onPress: close },
      ]}
    >
      <Rows titles={['Two notes keep their text']} />
    </SheetShell>
  ),
  'Overflow menu': ({ report }) => {
    const confirm = {
      title: 'Delete this book?',
      options: ['Delete book', 'Cancel'],
      destructiveButtonIndex: 0,
      cancelButtonIndex: 1,
    }
    const act = (id: string) => {
      if (id === 'delete') showChoiceMenu(confirm, (index) => report(`delete: ${index}`))
      else report(`chose ${id}`)
    }
    return <DocumentOverflowSheet rows={BOOK_MENU} onAction={act} />
  },
  'Saved again': ({ close }) => (
    <DuplicateSaveSheet
      thingName="Café Nord"
      thingMeta="Place · Hamburg"
      thingImage={null}
      sources={[
        { id: 'a', label: 'Weekend in Hamburg', isNew: false },
        { id: 'b', label: 'Breakfast places', isNew: true },
      ]}
      onAccept={close}
      onDecline={close}
    />
  ),
}

export function SheetsPage({ report }: GalleryPageProps) {
  const [open, setOpen] = useState<string | null>(null)
  const close = () => setOpen(null)
  return (
    <Section title="Sheets">
      <ListGroup>
        {Object.entries({ ...SHEETS_WITHOUT_HANDLE, ...SHEETS_WITH_HANDLE }).map(
          ([name, Sheet]) => (
            <Opener key={name} label={name} onPress={() => setOpen(name)}>
              <AppSheet
                visible={open === name}
                onClose={close}
                onDismissed={() => report(`closed: ${name}`)}
                hideHandle={name in SHEETS_WITHOUT_HANDLE}
              >
                <Sheet report={report} close={close} />
              </AppSheet>
            </Opener>
          ),
        )}
        <Opener label="Two heights" last onPress={() => setOpen('heights')}>
          <AppSheet visible={open === 'heights'} onClose={close} snapPoints={[260, '85%']}>
            <Rows titles={['Drag me up', 'Drag me down']} />
          </AppSheet>
        </Opener>
      </ListGroup>
    </Section>
  )
}

/** A sheet that can open a second sheet and show a message. */
function FendleSheet({ report, close }: SampleProps) {
  const [name, setName] = useState('Travel')
  const [isRenaming, setIsRenaming] = useState(false)
  const stopRenaming = () => setIsRenaming(false)
  return (
    <SheetShell
      variant="editor"
      title="Edit fendle"
      headerAction={{ label: 'Done', onPress: close }}
      buttons={[
        {
          label: 'Move',
          onPress: () => {
            const action = { label: 'Undo', onPress: () => report('undone') }
            showMessage({ kind: 'receipt', text: `Moved ${name}`, action })
          },
        },
      ]}
      testID="fendle-sheet"
    >
      <Row title="Name" trailing={name} last onPress={() => setIsRenaming(true)} />
      <AppSheet visible={isRenaming} onClose={stopRenaming} hideHandle>
        <SheetShell title="Rename" onClose={stopRenaming}>
          <NameField name={name} onRename={setName} />
        </SheetShell>
      </AppSheet>
    </SheetShell>
  )
}

function NameField({ name, onRename }: { name: string; onRename(name: string): void }) {
  const { ink, well } = useTheme().color
  const [typed, setTyped] = useState(name)
  return (
    <AppTextInput
      autoFocus
      value={typed}
      onChangeText={(text) => {
        setTyped(text)
        onRename(text)
      }}
      aria-label="Fendle name"
      style={[styles.field, { color: ink, backgroundColor: well }]}
    />
  )
}

type OpenerProps = {
  label: string
  last?: boolean
  onPress(): void
  children: ReactNode
}

function Opener({ label, children, ...row }: OpenerProps) {
  return (
    <>
      <Row title={label} chevron {...row} />
      {children}
    </>
  )
}

function Rows({ titles }: { titles: string[] }) {
  return titles.map((title, index) => (
    <Row
      key={title}
      title={title}
      trailing="On"
      last={index === titles.length - 1}
      onPress={() => {}}
    />
  ))
}

const styles = StyleSheet.create({
  field: {
    ...textStyle('body'),
    marginHorizontal: layout.gutter,
    padding: space.s3,
    borderRadius: radius.md,
  },
})
