import { z } from 'zod'

export const APP_BUILD_HEADER = 'X-Fendles-Build'
/** The live note socket can't send headers, so the build is a parameter of its address. */
export const APP_BUILD_PARAM = 'build'
export const APP_CODE_HEADER = 'X-Fendles-Code'

/** The version of the app's code, for refusing outdated apps. The server doesn't check it yet. */
export const APP_CODE_LEVEL = 1
/** The lowest code level that can open shared fendles. */
const FENDLE_CODE_REQUIRED = 1
const UNREADABLE_APP_CODE = -1

const APP_PLATFORMS = ['ios', 'android', 'web', 'desktop'] as const

type AppPlatform = (typeof APP_PLATFORMS)[number]
type AppBuild = { platform: AppPlatform; build: number }

export function parseAppCode(header: unknown): number | undefined {
  if (header === undefined || header === null) return undefined
  if (typeof header !== 'string') return UNREADABLE_APP_CODE
  const digits = header.trim()
  return /^\d{1,9}$/.test(digits) ? Number(digits) : UNREADABLE_APP_CODE
}

/** Parses "ios/412". */
export function parseAppBuild(text: unknown): AppBuild | null {
  if (typeof text !== 'string') return null
  const [, name, digits] = /^([a-z]+)\/(\d{1,15})$/.exec(text.trim()) ?? []
  const platform = APP_PLATFORMS.find((known) => known === name)
  return platform ? { platform, build: Number(digits) } : null
}

export function formatAppBuild({ platform, build }: AppBuild): string {
  return `${platform}/${build}`
}

/** Formats the build number that the phone reports. */
export function appBuildText(
  platform: string,
  build: string | number | null | undefined,
): string | null {
  const digits = String(build ?? '').trim()
  return /^\d{1,15}$/.test(digits) ? `${platform}/${Number(digits)}` : null
}

const minimum = z.int().nonnegative().optional()

const minimumBuildsSchema = z.strictObject({
  ios: minimum,
  android: minimum,
  web: minimum,
  desktop: minimum,
})

type MinimumBuilds = z.infer<typeof minimumBuildsSchema>

export function parseMinimumBuilds(value: unknown): MinimumBuilds | null {
  return minimumBuildsSchema.safeParse(value).data ?? null
}

/** Platforms without a minimum accept every build. */
export function buildMeetsMinimum(minimums: MinimumBuilds, build: AppBuild | null): boolean {
  if (APP_PLATFORMS.every((platform) => minimums[platform] === undefined)) return true
  if (build === null) return false
  return build.build >= (minimums[build.platform] ?? 0)
}

/** Whether a build can open shared fendles. On platforms without a minimum, no build can. */
export function buildMeetsFendleMinimum(
  minimums: MinimumBuilds,
  build: (AppBuild & { code?: number }) | null,
): boolean {
  if (build === null) return false
  if (build.code !== undefined && build.code < FENDLE_CODE_REQUIRED) return false
  return build.build >= (minimums[build.platform] ?? Number.POSITIVE_INFINITY)
}
