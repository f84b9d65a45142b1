import OpenAI from 'openai'

/** Where a model answers: any address that speaks the usual protocol, also on this machine. */
export type AiSettings = { url: string; key: string; model: string }

export function openProvider({ url, key }: AiSettings): OpenAI {
  return new OpenAI({
    baseURL: url,
    apiKey: key,
    maxRetries: 0,
    // Else taken from the environment, which may be meant for another program.
    organization: null,
    project: null,
  })
}
