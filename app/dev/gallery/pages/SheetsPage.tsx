import { ListGroup, Row, SheetShell } from '@fendles/design'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { ConsequenceSheetShell } from '@fendles/design/sheets/ConsequenceSheetShell'
import { DetailOverflowSheet } from '@fendles/design/sheets/DetailOverflowSheet'
import { DuplicateSaveSheet } from '@fendles/design/sheets/DuplicateSaveSheet'
import { FendleSheetShell } from '@fendles/design/sheets/FendleSheetShell'
import { SHEET_ROW_HEIGHT } from '@fendles/design/sheets/fendleSheetGeometry'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { SECTION_RULE_HEIGHT, sectionStackHeight } from '@fendles/design/sheets/sheetChrome'
import type { DesignTheme } from '@fendles/design/theme/designTheme'
import { layout } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import type { GalleryPageProps } from '../galleryPages'
import { SampleSheet } from '../SampleSheet'
import { Section } from '../Section'

type SampleProps = GalleryPageProps & { close(): void }

const SHEETS: Record<string, (props: SampleProps) => ReactNode> = {
  'Filter sheet': ({ theme, report, close }) => (
    <SheetShell
      title="Filter"
      contentHeight={sectionStackHeight([2 * layout.rowMin, layout.rowMin])}
      headerAction={{ label: 'Reset', onPress: () => report('reset') }}
      footer={{ resultCount: 12, onPress: close }}
    >
      <Rows theme={theme} titles={['Notes', 'Recipes']} />
      <SheetSectionRule />
      <Rows theme={theme} titles={['This week']} />
    </SheetShell>
  ),
  'Sheet without results': ({ theme, close }) => (
    <SheetShell
      title="Filter"
      contentHeight={layout.rowMin}
      footer={{ resultCount: 0, onPress: close }}
      onClose={close}
    >
      <Rows theme={theme} titles={['Podcasts']} />
    </SheetShell>
  ),
  'Long sheet': ({ theme, close }) => (
    <SheetShell title="Calendars" contentHeight={20 * layout.rowMin} onClose={close}>
      <Rows theme={theme} titles={Array.from({ length: 20 }, (_, index) => `Row ${index + 1}`)} />
    </SheetShell>
  ),
  'Fendle sheet': ({ theme, report, close }) => (
    <FendleSheetShell
      title="Edit fendle"
      contentHeight={2 * SHEET_ROW_HEIGHT + SECTION_RULE_HEIGHT}
      headerAction={{ label: 'Done', onPress: close }}
      footer={{ label: 'Move', enabled: true, onPress: () => report('moved') }}
      testID="fendle-sheet"
    >
      <Rows theme={theme} titles={['Name', 'Colour']} />
    </FendleSheetShell>
  ),
  'Consequence sheet': ({ theme, close }) => (
    <ConsequenceSheetShell
      headline="Delete Café Nord?"
      contentHeight={layout.rowMin}
      pills={[
        { label: 'Delete', variant: 'primary', onPress: close },
        { label: 'Keep it', variant: 'secondary', onPress: close },
      ]}
    >
      <Rows theme={theme} titles={['Two notes keep their text']} />
    </ConsequenceSheetShell>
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
    return <DetailOverflowSheet kind="Books" hasLink canEdit onAction={act} />
  },
  'Saved again': ({ close }) => (
    <DuplicateSaveSheet
      objectName="Café Nord"
      objectMeta="Place · Hamburg"
      objectImage={null}
      sources={[
        { id: 'a', label: 'Weekend in Hamburg', isNew: false },
        { id: 'b', label: 'Breakfast places', isNew: true },
      ]}
      onAccept={close}
      onDecline={close}
    />
  ),
}

export function SheetsPage({ theme, report }: GalleryPageProps) {
  const [open, setOpen] = useState<string | null>(null)
  const close = () => setOpen(null)
  return (
    <>
      <Section theme={theme} title="Sheets">
        <ListGroup theme={theme}>
          {Object.entries(SHEETS).map(([name, Sheet]) => (
            <Opener key={name} theme={theme} label={name} onPress={() => setOpen(name)}>
              <AppSheet
                visible={open === name}
                onClose={close}
                onDismissed={() => report(`closed: ${name}`)}
                hideHandle
              >
                <Sheet theme={theme} report={report} close={close} />
              </AppSheet>
            </Opener>
          ))}
          <Opener theme={theme} label="Two heights" last onPress={() => setOpen('heights')}>
            <AppSheet
              visible={open === 'heights'}
              onClose={close}
              snapPoints={[260, '85%']}
              notice={{
                text: 'That version is gone.',
                action: { label: 'Try again', onPress: () => report('tried again') },
              }}
            >
              <Rows theme={theme} titles={['Drag me up', 'Drag me down']} />
            </AppSheet>
          </Opener>
        </ListGroup>
      </Section>
      <Section theme={theme} title="Frame and scrim">
        <ListGroup theme={theme}>
          <Opener theme={theme} label="Sample sheet" last onPress={() => setOpen('sample')}>
            <SampleSheet
              theme={theme}
              visible={open === 'sample'}
              onClose={close}
              report={report}
            />
          </Opener>
        </ListGroup>
      </Section>
    </>
  )
}

type OpenerProps = {
  theme: DesignTheme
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

function Rows({ theme, titles }: { theme: DesignTheme; titles: string[] }) {
  return titles.map((title, index) => (
    <Row
      key={title}
      theme={theme}
      title={title}
      trailing="On"
      last={index === titles.length - 1}
      onPress={() => {}}
    />
  ))
}
