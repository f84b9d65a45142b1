import { BackgroundTaskResult, registerTaskAsync } from 'expo-background-task'
import { defineTask } from 'expo-task-manager'
import type { BackgroundTasks } from './backgroundTaskPort'

export const backgroundTasks: BackgroundTasks | null = {
  define: (name, work) =>
    defineTask(name, () =>
      work().then(
        () => BackgroundTaskResult.Success,
        () => BackgroundTaskResult.Failed,
      ),
    ),
  register: (name, everyMinutes) => registerTaskAsync(name, { minimumInterval: everyMinutes }),
}
