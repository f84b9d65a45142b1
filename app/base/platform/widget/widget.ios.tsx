import { HStack, Link, Spacer, Text, VStack } from '@expo/ui/swift-ui'
import {
  containerBackground,
  font,
  foregroundStyle,
  lineLimit,
  widgetURL,
} from '@expo/ui/swift-ui/modifiers'
import { createWidget, type WidgetEnvironment } from 'expo-widgets'
import type { WidgetDay, WidgetPort } from './widgetPort'

type Props = { day: WidgetDay | null; speakLink: string }

/** Runs inside the widget, so apart from `@expo/ui` it can't use anything declared outside of this function. */
function Today({ day, speakLink }: Props, { widgetFamily, colorScheme }: WidgetEnvironment) {
  'widget'
  const isSmall = widgetFamily === 'systemSmall'
  const quiet = foregroundStyle({ type: 'hierarchical', style: 'secondary' })
  const small = font({ textStyle: 'caption' })
  // Required: the system doesn't show widgets without a background.
  const ground = containerBackground(colorScheme === 'dark' ? '#0E0F13' : '#F8F9FA', 'widget')
  const tasks = day?.tasks.slice(0, widgetFamily === 'systemLarge' ? 8 : 3) ?? []
  return (
    <VStack alignment="leading" spacing={6} modifiers={[ground, widgetURL('fendles://tasks')]}>
      <HStack spacing={16}>
        <Text modifiers={[font({ textStyle: 'headline' })]}>Today</Text>
        <Spacer />
        {!isSmall && <Link label="Speak" destination={speakLink} />}
        {!isSmall && <Link label="New note" destination="fendles://capture" />}
      </HStack>
      {tasks.map(({ id, title, listName, when, isLate }) => (
        <HStack key={id} spacing={8}>
          <Text modifiers={[font({ textStyle: 'subheadline' }), lineLimit(1)]}>
            {listName ? `${listName}: ${title}` : title}
          </Text>
          <Spacer />
          {when && !isSmall && (
            <Text modifiers={[small, isLate ? foregroundStyle('red') : quiet]}>{when}</Text>
          )}
        </HStack>
      ))}
      {day?.emptyLine && <Text modifiers={[quiet]}>{day.emptyLine}</Text>}
      {!day && <Text modifiers={[quiet]}>Open Fendles to see your day.</Text>}
      <Spacer />
      {day?.counts && <Text modifiers={[small, quiet, lineLimit(1)]}>{day.counts}</Text>}
    </VStack>
  )
}

const SPEAK = 'fendles://capture?voice=1'
const SIGNED_OUT: Props = { day: null, speakLink: SPEAK }

/** The name must match that in `app.json`. */
const today = createWidget<Props>('Today', Today, withoutNulls(SIGNED_OUT))

export const widget: WidgetPort | null = {
  show(days, key) {
    const speakLink = key === null ? SPEAK : `${SPEAK}&widget=${key}`
    today.updateTimeline(
      days.map(({ from, day }) => ({ date: from, props: withoutNulls({ day, speakLink }) })),
    )
  },
  clear: () => today.updateSnapshot(withoutNulls(SIGNED_OUT)),
}

/** The system closes the app if a widget's props contain null. Missing properties work. */
function withoutNulls(props: Props): Props {
  return JSON.parse(JSON.stringify(props, (_name, value) => value ?? undefined))
}
