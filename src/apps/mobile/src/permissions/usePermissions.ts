import { useEffect, useState } from 'react'
import { onAppReturn } from '../platform/activity'
import type { PermissionKind, PermissionStatus, PermissionStatuses } from './permissionModel'
import { permissions } from './permissions'

/** The statuses for one screen. They are read again on each return to the app, as from the system settings. */
export function usePermissions() {
  const [statuses, setStatuses] = useState<PermissionStatuses | null>(null)
  const [actions] = useState(() => ({
    refresh: async () => setStatuses(await permissions().readAll()),
    async request(kind: PermissionKind): Promise<PermissionStatus> {
      const status = await permissions().request(kind)
      setStatuses((old) => old && { ...old, [kind]: status })
      return status
    },
    openSettings: () => permissions().openSettings(),
  }))

  useEffect(() => {
    void actions.refresh()
    return onAppReturn(actions.refresh)
  }, [actions])

  return { statuses: statuses ?? {}, ready: statuses !== null, ...actions }
}
