import { ACTION } from '@fendles/core/wording/action'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { Redirect } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { WorkingView } from '../../base/library/WorkingView'
import { openLink } from '../../base/links/openLink'
import { useOnline } from '../../base/platform/useOnline'
import { ImportResult } from './ImportResult'
import { ImportStep } from './ImportStep'
import { sendPage, sendPageWording, shortcutUrl } from './importLinks'
import {
  CODE_ARRIVING,
  CODE_ERROR_FALLBACK,
  CODE_EXPIRED,
  CODE_EXPIRED_ACTION,
  CODE_MINTING,
  CODE_PROMPT,
  CODE_SHORTCUT_PROMPT,
  CODE_WAITING,
  countdownLine,
  describeImportError,
  formatPairingCode,
} from './importWording'
import { usePairing } from './usePairing'

export function ImportCodeScreen() {
  return (
    <ImportStep back="/settings/import">
      <Pairing />
    </ImportStep>
  )
}

function Pairing() {
  const isOnline = useOnline()
  const { code, pairing, error, startAgain } = usePairing()
  const restart = { disabled: !isOnline, onPress: startAgain }
  if (error)
    return (
      <ImportResult
        text={describeImportError(error, CODE_ERROR_FALLBACK)}
        action={{ label: ACTION.tryAgain, ...restart }}
      />
    )
  if (!code || !pairing) return <WorkingView phrase={CODE_MINTING} />
  switch (pairing.kind) {
    case 'waiting':
      return <Code code={code} secondsLeft={pairing.secondsLeft} />
    case 'arriving':
      return <WorkingView phrase={CODE_ARRIVING} />
    case 'arrived': {
      const params = { batchId: pairing.batchId }
      return <Redirect href={{ pathname: '/settings/import/preview/[batchId]', params }} />
    }
    case 'expired':
      return (
        <ImportResult text={CODE_EXPIRED} action={{ label: CODE_EXPIRED_ACTION, ...restart }} />
      )
  }
}

function Code({ code, secondsLeft }: { code: string; secondsLeft: number }) {
  const { secondary } = useTheme().color
  return (
    <>
      <View>
        <AppText type="callout" style={styles.text}>
          {shortcutUrl ? CODE_SHORTCUT_PROMPT : CODE_PROMPT}
        </AppText>
        {!shortcutUrl && (
          <Button
            kind="tertiary"
            label={sendPageWording}
            onPress={() => openLink(`${sendPage}#${code}`)}
          />
        )}
      </View>
      <Card>
        <AppText type="largeTitle" selectable style={styles.text} testID="import-code">
          {formatPairingCode(code)}
        </AppText>
        <AppText type="footnote" tabular color={secondary} style={styles.text}>
          {countdownLine(secondsLeft)}
        </AppText>
      </Card>
      <AppText type="footnote" color={secondary} style={styles.text}>
        {CODE_WAITING}
      </AppText>
    </>
  )
}

const styles = StyleSheet.create({ text: { textAlign: 'center' } })
