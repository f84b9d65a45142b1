import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { stopRinging } from '@fendles/app/base/platform/notifications/alarmSound'
import { notifications } from '@fendles/app/base/platform/notifications/notifications'
import { readOnce } from '@fendles/client/reads/makeRead'
import { recipeTimersRead, type TimerRecord, timersOf } from '@fendles/client/recipes/timersRead'
import { changeTimer } from '@fendles/client/writes/recipes/changeTimer'
import { writeRecipeRecord } from '@fendles/client/writes/recipes/writeRecipeRecord'
import { derivedId } from '@fendles/core/ids/derivedId'
import type { ThingId } from '@fendles/core/ids/recordId'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { createRecipeTimer, startRecipeTimer } from '@fendles/core/recipes/records/recipeTimers'
import { timerOfStep } from '@fendles/core/recipes/timers/shownTimers'
import type { StepTimer } from '@fendles/core/recipes/timers/stepTimerOf'
import { applyTimerChange, type TimerChange } from '@fendles/core/recipes/timers/timerChange'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { type Decision, decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { requestReminderPermission } from '../../tasks/day/reminderPermission'
import { prepareCook } from '../cook/prepareCook'
import { useRecipeReader } from '../useRecipeReader'
import { readTimerClock, secondsLeftOf } from './timerClock'

type Options = {
  recipeId: ThingId
  /** The title of the alarms. */
  recipeName: string
}

export type RecipeTimers = {
  timers: TimerRecord[]
  start(timer: StepTimer): Promise<void>
  change(timer: TimerRecord, change: TimerChange): Promise<void>
  /** Stops paused and finished timers when a cooking session ends. The person decides about running ones. */
  endWithCook(): Promise<void>
}

const COULD_NOT = failure({ verb: 'change', object: 'the timer' })

export function useRecipeTimers({ recipeId, recipeName }: Options): RecipeTimers {
  const client = useClient()
  const reader = useRecipeReader()
  const { data: timers } = useRead(recipeTimersRead(recipeId), timersOf)
  // A double tap must start only one timer.
  const [startInTurn] = useState(createSerialQueue)

  async function startTimer({ stepId, seconds, upperSeconds }: StepTimer): Promise<void> {
    // Read the clock first: opening a cooking session may take a while, and the timer should count from the tap.
    const clock = await readTimerClock()
    // Before the timers have loaded, a step offers to start its timer even if it already runs.
    const saved = timersOf(await readOnce(client.db, recipeTimersRead(recipeId)))
    if (timerOfStep(saved, { stepId, now: clock.wallTime })) return
    const cook = await prepareCook(client, { recipeId, reader })
    if (cook.status !== 'ready') throw new RecipeRuleError(cook.line)
    const { sessionId } = cook
    const isRange = upperSeconds !== null && upperSeconds > seconds
    const timer = createRecipeTimer({
      sessionId,
      stepId,
      name: recipeName,
      durationSeconds: isRange ? upperSeconds : seconds,
      checkSeconds: isRange ? seconds : undefined,
      alertDeviceId: clock.deviceId,
    })
    const payload = { recipeId, expectedRevision: 0, content: startRecipeTimer(timer, clock) }
    // If two devices start the timer at the same moment, both write the same record, and the first one wins.
    const earlier = saved.filter(({ content }) => content.stepId === stepId)
    const recordId = derivedId(`fendles:timer:${sessionId}:${stepId}:${earlier.length}`)
    await client.write(writeRecipeRecord, { recordId, op: 'upsert', payload })
  }

  async function endWithCook(): Promise<void> {
    const clock = await readTimerClock()
    const left = timers.filter(({ content }) => ['running', 'paused'].includes(content.state))
    const counting = left.filter(
      ({ id, content }) => content.state === 'running' && secondsLeftOf(id, content, clock) > 0,
    )
    const keepsCounting = counting.length > 0 && !(await askToConfirm(askToStop(counting.length)))
    const stopped = keepsCounting ? left.filter((timer) => !counting.includes(timer)) : left
    if (stopped.length > 0) stopRinging()
    for (const { id } of stopped) {
      await client.write(changeTimer, id, (timer) => applyTimerChange(timer, 'cancel', clock))
    }
  }

  return {
    timers,
    async start(timer) {
      const starting = startInTurn(() => startTimer(timer))
      if (await succeedsOrShowsError(starting, whyNot)) warnIfNotificationsAreOff()
    },
    endWithCook: async () => void (await succeedsOrShowsError(endWithCook(), whyNot)),
    async change({ id }, change) {
      stopRinging()
      const changing = readTimerClock().then((clock) =>
        client.write(changeTimer, id, (timer) => applyTimerChange(timer, change, clock)),
      )
      const isChanged = await succeedsOrShowsError(changing, whyNot)
      const goesOn = ['start', 'resume', 'restart', 'add_minute'].includes(change)
      if (isChanged && goesOn) warnIfNotificationsAreOff()
    },
  }
}

function askToStop(running: number): Decision {
  const isOne = running === 1
  return decision({
    question: isOne ? 'Stop the timer' : 'Stop the timers',
    body: isOne ? 'It still runs, and will ring.' : `${running} still run, and will ring.`,
    confirm: 'Stop',
    cancel: isOne ? 'Let it go on' : 'Let them go on',
  })
}

function whyNot(error: unknown): string {
  return error instanceof RecipeRuleError ? error.message : COULD_NOT
}

let hasWarned = false

/**
 * Asks for permission to show notifications. If it is denied, explains the consequence once. The timer doesn't wait for
 * the answer.
 */
function warnIfNotificationsAreOff(): void {
  warn().catch((error) => appLog.warn('timers.permission', { cause: String(error) }))
}

async function warn(): Promise<void> {
  await requestReminderPermission()
  if (hasWarned || (await notifications.permission()) === 'granted') return
  hasWarned = true
  const text = 'Notifications are off, so timers ring only while Fendles is open'
  showMessage({ kind: 'receipt', text })
}
