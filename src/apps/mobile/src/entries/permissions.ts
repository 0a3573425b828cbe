/** The device's permissions: the model, its rules, its words and the notice for a refusal. */

export { NoticeButton, PermissionNotice } from '../permissions/PermissionNotice'
export {
  blockedMessage,
  guideText,
  KIND_COPY,
  kindTitle,
  settingsLine,
  statusLabel,
  useGuideText,
} from '../permissions/permissionCopy'
export {
  createPermissions,
  firstRunWorthShowing,
  kindsFor,
  needsAttention,
  PERMISSION_KINDS,
  settingsPath,
  statusAfterRequest,
  statusOfAnswer,
} from '../permissions/permissionModel'
export { ensurePermission, permissions } from '../permissions/permissions'
export { usePermissions } from '../permissions/usePermissions'
