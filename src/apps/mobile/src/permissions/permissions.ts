import { Platform } from 'react-native'
import { openAppSettings } from '../platform/links'
import { permissionDoors } from '../platform/permissions'
import { createPermissions, type PermissionKind, type PermissionModel } from './permissionModel'

let model: PermissionModel | undefined

/** The app's one model of the device's permissions. */
export function permissions(): PermissionModel {
  model ??= createPermissions({
    os: Platform.OS === 'web' ? 'web' : 'android',
    doors: permissionDoors,
    openSettings: () => openAppSettings(),
  })
  return model
}

/** Asks for a permission where that can help, and tells whether it is granted. Never rejects. */
export const ensurePermission = async (kind: PermissionKind): Promise<boolean> =>
  (await permissions().request(kind)) === 'granted'
