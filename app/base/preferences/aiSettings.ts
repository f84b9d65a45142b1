import { api } from '../api/api'
import { PREF_KEYS, setPref } from './preferences'
import { serverSetting } from './serverSetting'

/** Lets the Librarian suggest fendles below the ones there are. */
export const setAiSuggestSubcategories = serverSetting({
  send: (on) => api.updateAiPrefs({ aiSuggestSubcategories: on }),
  keep: (value) => setPref(PREF_KEYS.aiSuggestSubcategories, value),
})

/** Sends a notice when an answer in the chat has finished. */
export const setChatTurnPushEnabled = serverSetting({
  send: (on) => api.updateAiPrefs({ chatTurnPushEnabled: on }),
  keep: (value) => setPref(PREF_KEYS.chatTurnPushEnabled, value),
})
