import { ListGroup, Row } from '@fendles/design'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { type Scenario, scenarioGroups } from './scenarioGroups'

type Props = {
  running: string | null
  run(scenario: Scenario): void
}

/** Buttons for changing the phone's calendar and the library's events. */
export function Scenarios({ running, run }: Props) {
  const client = useClient()
  return scenarioGroups(client).map(({ title, scenarios }) => (
    <View key={title} style={running !== null && styles.busy}>
      <SectionLabel label={title} />
      <ListGroup>
        {scenarios.map((scenario, index) => (
          <Row
            key={scenario.label}
            title={scenario.label}
            trailing={scenario.label === running ? 'Running…' : undefined}
            last={index === scenarios.length - 1}
            onPress={running === null ? () => run(scenario) : undefined}
          />
        ))}
      </ListGroup>
    </View>
  ))
}

const styles = StyleSheet.create({ busy: { opacity: 0.45 } })
