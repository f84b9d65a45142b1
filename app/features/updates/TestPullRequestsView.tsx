import type { TestBuild } from '@fendles/core/wire/testBuilds'
import { AppText, ListGroup, Row } from '@fendles/design'
import { SyncIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useTheme } from '@fendles/design/theme/useTheme'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsJobRow } from '../../parts/settings/rows/SettingsJobRow'
import { updatedAgo } from './testBuildRows'

type Props = {
  nowRunning: { title: string; detail: string }
  /** The number of the pull request that is running. */
  running: number | null
  /** Undefined while the list is being loaded. */
  builds: TestBuild[] | 'error' | undefined
  now: number
  switching: number | 'main' | null
  onRetry(): void
  /** Undefined if this app can't be updated. */
  onSwitchTo?(build: TestBuild): void
  /** Undefined if the normal version is running. */
  onBackToMain?(): void
}

export function TestPullRequestsView({ nowRunning, switching, onBackToMain, ...list }: Props) {
  const { secondary } = useTheme().color
  return (
    <FrameScroll>
      <View>
        <SectionLabel label="Now running" allowWrap />
        <ListGroup>
          {onBackToMain ? (
            <SettingsJobRow
              title={nowRunning.title}
              detail={nowRunning.detail}
              action={jobAction('Back to main', switching === 'main', switching, onBackToMain)}
              last
            />
          ) : (
            <Row title={nowRunning.title} fact={nowRunning.detail} last />
          )}
        </ListGroup>
      </View>
      <View>
        <SectionLabel label="Pull requests" allowWrap />
        <Builds switching={switching} {...list} />
      </View>
      <AppText type="footnote" color={secondary}>
        Code runs against your real library.
      </AppText>
    </FrameScroll>
  )
}

type BuildsProps = Omit<Props, 'nowRunning' | 'onBackToMain'>

function Builds({ builds, running, now, switching, onRetry, onSwitchTo }: BuildsProps) {
  if (builds === undefined) return <PageSkeleton rows={3} />
  if (builds === 'error') {
    return <CouldNotRead glyph={SyncIcon} object="the test builds" onRetry={onRetry} />
  }
  if (builds.length === 0) {
    return (
      <ListGroup>
        <Row title="No open pull requests to try." last />
      </ListGroup>
    )
  }
  return (
    <ListGroup>
      {builds.map((build, index) => {
        const { number, title, author, updatedAt, compatible } = build
        const last = index === builds.length - 1
        const name = `#${number}  ${title}`
        if (number === running) {
          return <Row key={number} title={name} fact="Running now" last={last} />
        }
        if (!compatible || !onSwitchTo) {
          return <Row key={number} title={name} fact="Needs a new build" last={last} />
        }
        return (
          <SettingsJobRow
            key={number}
            title={name}
            detail={`${author} · ${updatedAgo(Date.parse(updatedAt), now)}`}
            action={jobAction('Try it', switching === number, switching, () => onSwitchTo(build))}
            last={last}
          />
        )
      })}
    </ListGroup>
  )
}

function jobAction(label: string, isRunning: boolean, switching: unknown, onPress: () => void) {
  if (isRunning) return { kind: 'working' as const, label: 'Switching…' }
  return { kind: 'rest' as const, label, disabled: switching !== null, onPress }
}
