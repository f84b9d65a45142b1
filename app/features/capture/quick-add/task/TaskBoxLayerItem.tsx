import type { ThingId } from '@fendles/core/ids/recordId'
import { listOfTaskDay } from '@fendles/core/tasks/lists/taskClasses'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { putKeyboardAway } from '@fendles/design/keyboard/putKeyboardAway'
import { usePathname } from 'expo-router'
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import type { TextInputInstance } from 'react-native'
import { useActiveTimezone } from '../../../../base/dates/useActiveTimezone'
import { useNowOnChange } from '../../../../base/dates/useNowOnChange'
import { appLog } from '../../../../base/frame/appLog'
import { showMessage } from '../../../../base/frame/appMessage'
import { useClient } from '../../../../base/library/useClient'
import { landedTask } from '../../../../parts/tasks/landedTask'
import { startingDay, type TaskStart } from '../../../../parts/tasks/taskStart'
import { useDictation } from '../../../../parts/voice/useDictation'
import { tellKept } from '../../saving/tellKept'
import { BoxFrame } from '../BoxFrame'
import { newBoxGone, newBoxNow } from '../quickAddBox'
import { useBoxPresence } from '../useBoxPresence'
import { keptTaskOf } from './keptTask'
import { NewTaskBox } from './NewTaskBox'
import { saveNewTask } from './saveNewTask'
import { readDraft, type TaskDraft, withoutDay, withText } from './taskDraft'

const NOT_SAVED = failure({ verb: 'save', object: 'that task' })
const NOT_SAVED_BUT_KEPT = failure({
  verb: 'save',
  object: 'that task',
  still: 'kept as a draft',
})
/** Phones correct the last word only as the keyboard goes, and tell of it a moment later. */
const CORRECTION_MS = 50

/** A new task, written over whatever screen shows. */
export function TaskBoxLayerItem({ boxKey, start }: { boxKey: number; start: TaskStart }) {
  const client = useClient()
  const zone = useActiveTimezone()
  const pathname = usePathname()
  const [openedOver] = useState(pathname)
  const kept = keptTaskOf(client)
  const unfinished = useSyncExternalStore(kept.subscribe, kept.get)
  /** Once it is on its way, the next one may be written. */
  const [sent, setSent] = useState<TaskDraft | null>(null)
  const draft = sent ?? unfinished
  const [hasFailed, setFailed] = useState(false)
  const field = useRef<TextInputInstance>(null)
  const setText = (typed: string) => {
    if (sent) setSent(withText(sent, typed))
    else kept.change(withText(kept.get(), typed))
  }
  const dictation = useDictation({ text: draft.text, onText: setText })
  const gone = () => newBoxGone(boxKey)
  const box = useBoxPresence(gone)

  const read = (words: TaskDraft, now: Date) =>
    readDraft(words, { now, zone, startDay: startingDay(start, now, zone) })
  const reading = read(draft, useNowOnChange(draft))
  const latest = useRef(draft)
  useLayoutEffect(() => {
    latest.current = draft
  })

  const makeWay = useEffectEvent(() => {
    if (!box.isLeaving && reading.name !== null) tellKept()
    gone()
  })
  useEffect(() => {
    if (pathname !== openedOver) makeWay()
  }, [pathname, openedOver])

  function type(typed: string): void {
    dictation.leave()
    setText(typed)
  }

  function close(): void {
    if (box.isLeaving) return
    putKeyboardAway()
    box.leave({ saving: false })
    if (reading.name !== null) tellKept()
  }

  async function send(): Promise<void> {
    if (reading.name === null || dictation.isListening || box.isLeaving) return
    setFailed(false)
    putKeyboardAway()
    setSent(draft)
    kept.take()
    box.leave({ saving: true })
    await new Promise((resolve) => setTimeout(resolve, CORRECTION_MS))
    const now = new Date()
    const { name, day } = read(latest.current, now)
    if (name === null) return comeBack()
    let taskId: ThingId
    try {
      taskId = await saveNewTask(client, { name, day, zone, fendleId: start.fendleId })
    } catch (error) {
      appLog.error('capture.save_task', { cause: String(error) })
      tellNotSaved()
      return
    }
    box.saveLanded()
    // Home and the list in front show by themselves what has come.
    const isInFront =
      listOfTaskDay(day, now, zone) === start.list && day.dueOn === startingDay(start, now, zone)
    if (isInFront) landedTask.set(taskId)
    else if (pathname !== '/') {
      showMessage({ kind: 'receipt', text: receipt({ did: 'Saved' }) })
    }
  }

  function comeBack(): void {
    kept.giveBack(latest.current)
    setSent(null)
    box.comeBack()
  }

  function tellNotSaved(): void {
    if (newBoxNow()?.key !== boxKey) {
      const isKept = kept.giveBack(latest.current)
      showMessage({ kind: 'failure', text: isKept ? NOT_SAVED_BUT_KEPT : NOT_SAVED })
      return
    }
    setFailed(true)
    comeBack()
    field.current?.focus()
  }

  return (
    <BoxFrame name="New task" box={box} onClose={close}>
      <NewTaskBox
        field={field}
        text={draft.text}
        reading={reading}
        problem={hasFailed ? { text: NOT_SAVED } : dictation.problem}
        dictation={dictation}
        onChangeText={type}
        onRemoveDay={() => kept.change(withoutDay(draft, reading))}
        onSend={() => void send()}
      />
    </BoxFrame>
  )
}
