import { answerParts, readAnswerPart } from '@fendles/core/chat/answerDocument'
import { answerMarkdown } from '@fendles/core/chat/citationTags'
import type { FindKnownAddress } from '@fendles/core/links/knownAddresses'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { AnswerBlocks } from './AnswerBlocks'

type Props = {
  /** The text as written, including the tags that cite notes. */
  text: string
  isStreaming: boolean
  findKnownAddress: FindKnownAddress
}

export function AnswerText({ text, isStreaming, findKnownAddress }: Props) {
  const parts = answerParts(answerMarkdown(text, { isStreaming }))
  return (
    <View style={styles.parts} testID="answer-text">
      {parts.map((markdown, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: new parts are only added at the end.
        <AnswerPart key={index} markdown={markdown} findKnownAddress={findKnownAddress} />
      ))}
    </View>
  )
}

/** A separate component, so that only the last part is parsed again while an answer is being written. */
function AnswerPart({
  markdown,
  findKnownAddress,
}: Omit<Props, 'text' | 'isStreaming'> & { markdown: string }) {
  return <AnswerBlocks blocks={readAnswerPart(markdown, findKnownAddress)} />
}

const styles = StyleSheet.create({ parts: { gap: space.s3 } })
