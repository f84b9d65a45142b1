import { type MeaningState, semanticStatusLine } from '@fendles/core/search/searchOutcome'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { ACTION } from '@fendles/core/wording/action'
import { asLine } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { openAiSettings } from '../../base/person/aiOffMessage'
import { WithArchived } from './SearchStandIn'
import { STAND_IN_ACTIONS } from './standIn'

type Props = {
  searchByMeaning: MeaningState
  /** The number of additional matches in the archive. */
  archived: number
  onWithArchived(): void
  onRetry(): void
  onFurther(): void
}

/** Shown below the results: what hasn't been searched yet, and how to search it. */
export function SearchFoot({ searchByMeaning, archived, onWithArchived, ...on }: Props) {
  const { secondary } = useTheme().color
  const isSlow = useIsSlow(searchByMeaning.status === 'pending')
  const line =
    searchByMeaning.status === 'pending' && !isSlow ? null : coverageLine(searchByMeaning)
  const isAiOff = searchByMeaning.status === 'unavailable' && searchByMeaning.isAiOff
  return (
    <View style={styles.foot}>
      <WithArchived count={archived} onPress={onWithArchived} />
      {line && (
        <AppText type="footnote" color={secondary} role="status" testID="search-coverage">
          {line}
        </AppText>
      )}
      {isAiOff && <TextButton label={ACTION.openSettings} inset={false} onPress={openAiSettings} />}
      {searchByMeaning.status === 'error' && (
        <TextButton label={ACTION.tryAgain} inset={false} onPress={on.onRetry} />
      )}
      {searchByMeaning.status === 'ready' && searchByMeaning.hasMore && (
        <TextButton label={STAND_IN_ACTIONS.lookFurther} inset={false} onPress={on.onFurther} />
      )}
    </View>
  )
}

/** Wait this long before showing "Searching by meaning", because most searches end sooner. */
const SLOW_MS = 1500

function useIsSlow(isPending: boolean): boolean {
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    if (!isPending) return
    const timer = setTimeout(() => setSlow(true), SLOW_MS)
    return () => {
      clearTimeout(timer)
      setSlow(false)
    }
  }, [isPending])
  return isSlow
}

function coverageLine(meaning: MeaningState): string | null {
  if (meaning.status === 'skipped' && meaning.reason === 'offline') return ONLY_HERE
  const line = semanticStatusLine(meaning)
  return line && asLine(startWithCapital(line))
}

const ONLY_HERE = 'You’re offline: only what is on this phone was searched'

const styles = StyleSheet.create({
  foot: { gap: space.s3, paddingVertical: space.s4, alignItems: 'flex-start' },
})
