import { ListGroup, Row } from '@fendles/design'
import type { ChoiceMenu } from '@fendles/design/menus/choiceMenu'
import { showAlert } from '@fendles/design/menus/showAlert'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const MENUS: Record<string, ChoiceMenu> = {
  'Recording menu': {
    options: ['Add words to note', 'Copy words', 'Delete recording', 'Cancel'],
    destructiveButtonIndex: 2,
    cancelButtonIndex: 3,
  },
  'Menu with a title': {
    title: 'Delete “Dinner at Ana’s”?',
    message: 'It repeats every week.',
    options: ['Only this event', 'All events', 'Cancel'],
    destructiveButtonIndex: [0, 1],
    cancelButtonIndex: 2,
  },
}

export function MenusPage({ report }: GalleryPageProps) {
  const ask = () =>
    showAlert({
      title: 'Sign out?',
      message: 'Your notes stay on this device, so unsent changes are not lost.',
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: () => report('alert: Cancel') },
        { text: 'Sign out', style: 'destructive', onPress: () => report('alert: Sign out') },
      ],
      onDismiss: () => report('alert: dismissed'),
    })
  return (
    <>
      <Section title="Choice menu">
        <ListGroup>
          {Object.entries(MENUS).map(([name, menu], index) => (
            <Row
              key={name}
              title={name}
              chevron
              last={index === Object.keys(MENUS).length - 1}
              onPress={() => showChoiceMenu(menu, (index) => report(`menu: ${index}`))}
            />
          ))}
        </ListGroup>
      </Section>
      <Section title="Alert">
        <ListGroup>
          <Row title="Alert" chevron last onPress={ask} />
        </ListGroup>
      </Section>
    </>
  )
}
