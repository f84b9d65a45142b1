import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'

const MAX_NAME_LENGTH = 40
const MAX_DESCRIPTION_LENGTH = 200

/** Cleans the name that a model wrote for a fendle. */
export const cleanFendleName = (name: string) => cutText(collapseWhitespace(name), MAX_NAME_LENGTH)

export const cleanDescription = (text: string) =>
  cutText(collapseWhitespace(text), MAX_DESCRIPTION_LENGTH)
