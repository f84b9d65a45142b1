/** Runs one of the scripts that `buildWeb` puts next to the app, and returns its answer. */
export async function askWorker<Answer>(script: string, question: string): Promise<Answer> {
  const worker = new Worker(script)
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data)
      worker.onerror = reject
      worker.postMessage(question)
    })
  } finally {
    worker.terminate()
  }
}
