import { type Profiler, Session } from 'node:inspector'
import { promisify } from 'node:util'

const SAMPLE_EVERY_US = 5000

/** In microseconds, on the clock of `process.hrtime`. */
type Stretch = { from: number; to: number }

/** Profiles this thread. The returned function stops the profile and names what kept the thread busy in a time span. */
export async function watchBusyPath(): Promise<(stretch: Stretch) => Promise<string>> {
  const session = new Session()
  session.connect()
  const post = promisify(session.post.bind(session)) as (
    method: string,
    params?: object,
  ) => Promise<unknown>
  await post('Profiler.enable')
  await post('Profiler.setSamplingInterval', { interval: SAMPLE_EVERY_US })
  await post('Profiler.start')
  return async (stretch) => {
    const { profile } = (await post('Profiler.stop')) as Profiler.StopReturnType
    session.disconnect()
    return busyPath(profile, stretch)
  }
}

/** The chain of calls that took most of the time, from the request or job down to the slowest function. */
function busyPath(
  { nodes, samples = [], timeDeltas = [], startTime }: Profiler.Profile,
  { from, to }: Stretch,
): string {
  const samplesByNode = new Map<number, number>()
  let time = startTime
  for (const [index, nodeId] of samples.entries()) {
    time += timeDeltas[index] ?? 0
    if (time >= from && time <= to) samplesByNode.set(nodeId, (samplesByNode.get(nodeId) ?? 0) + 1)
  }
  const nodeById = new Map(nodes.map((node) => [node.id, node]))
  const countIn = ({ id, children = [] }: Profiler.ProfileNode): number =>
    children.reduce((sum, child) => sum + countOf(child), samplesByNode.get(id) ?? 0)
  const countOf = (id: number) => countIn(nodeById.get(id) as Profiler.ProfileNode)

  const path: string[] = []
  let node = nodes[0]
  while (node) {
    const { functionName, url } = node.callFrame
    const isOurs = /\/(?:core|server)\//.test(url) && !/\/test|node_modules/.test(url)
    const [busiest] = (node.children ?? []).toSorted((a, b) => countOf(b) - countOf(a))
    const next = busiest === undefined ? undefined : nodeById.get(busiest)
    const isEnd = !next || countIn(next) * 3 < countIn(node)
    if (isOurs)
      path.push(`${functionName || '()'} in ${url.replace(/^.*\/(core|server)\//, '$1/')}`)
    else if (isEnd) path.push(functionName)
    node = isEnd ? undefined : next
  }
  return path.join(' → ')
}
