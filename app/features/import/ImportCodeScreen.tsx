import { ACTION } from '@fendles/core/wording/action'
import { AppText, Button } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useQuery } from '@tanstack/react-query'
import { Redirect } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { WorkingView } from '../../base/library/WorkingView'
import { openLink } from '../../base/links/openLink'
import { readSteadyClock } from '../../base/platform/clock/steadyClock'
import { useOnline } from '../../base/platform/useOnline'
import { ImportResult } from './ImportResult'
import { ImportStep } from './ImportStep'
import { sendPage, sendPageWording, shortcutUrl } from './importLinks'
import { codeQuery, latestImportQuery } from './importReads'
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
import { pairingOf } from './pairing'

/** Shows a code for sending notes from another app. People type it into an iPhone shortcut, or into a web page. */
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

const POLL_MS = 3000
const TICK_MS = 500

function usePairing() {
  const client = useClient()
  const now = useSteadyNow()
  const [attempt, setAttempt] = useState(0)
  const { data: code, error } = useQuery(codeQuery(client, attempt))
  const { data: latest, isError: isUnanswered } = useQuery({
    ...latestImportQuery(client),
    enabled: code !== undefined,
    // No retry, because the next poll follows soon.
    retry: false,
    // Keep polling after the code has expired, because notes sent in time may still be arriving.
    refetchInterval: POLL_MS,
  })
  return {
    code: code?.code,
    pairing: code && pairingOf({ code, latest, isUnanswered, now }),
    error,
    startAgain: () => setAttempt(attempt + 1),
  }
}

/** In milliseconds. This clock also runs while the device sleeps. */
function useSteadyNow(): number {
  const [now, setNow] = useState(steadyNow)
  useEffect(() => {
    const ticking = setInterval(() => setNow(steadyNow()), TICK_MS)
    return () => clearInterval(ticking)
  }, [])
  return now
}

const steadyNow = () => readSteadyClock().milliseconds

const styles = StyleSheet.create({
  text: { textAlign: 'center' },
})
