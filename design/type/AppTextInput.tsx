import { TextInput } from 'react-native'

/** Phones enlarge text by themselves; browsers need the twin of this file. */
export const AppTextInput = TextInput
