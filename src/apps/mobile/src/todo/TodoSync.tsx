import { useEffect } from 'react'
import { onAppReturn } from '../platform/activity'
import { useCaptureOwner } from '../session/captureOwner'
import { syncOwnTodo } from './todoStore'

/** Syncs the todo list at each sign-in and each return to the app. */
export function TodoSync() {
  const owner = useCaptureOwner()
  useEffect(() => {
    if (!owner) return
    void syncOwnTodo()
    return onAppReturn(syncOwnTodo)
  }, [owner])
  return null
}
