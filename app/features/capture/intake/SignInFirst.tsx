import { Redirect, useUnstableGlobalHref } from 'expo-router'
import { useEffect, useState } from 'react'
import { heldLink } from '../../../base/account/heldLink'

/** Leads to the sign-in. A link that brought something for a new note opens after it. */
export function SignInFirst() {
  const [link] = useState(useUnstableGlobalHref())
  useEffect(() => {
    if (/^\/(capture|share)\?/.test(link)) heldLink.hold(link)
  }, [link])
  return <Redirect href="/sign-in" />
}
