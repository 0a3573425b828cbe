/** What concerns a person's devices under one import, for other front ends. The app imports the single modules. */

export { fetchAiAccounts } from '../account/fetchAiAccounts'
export {
  canRevokeSession,
  fetchSessions,
  parseSessions,
  REVOKE_TAIL,
  revokeSession,
  SessionRevokeError,
  sessionRows,
  signOutEverywhere,
  UNRECOGNISED_HINT,
} from '../account/signedInSessions'
export { createInventoryReporter, INVENTORY_PATH, reportInventory } from '../feedback/inventory'
export {
  cancellableTasks,
  confirmText,
  DEVICE_TABS,
  durationText,
  errorText,
  installTargets,
  machineActions,
  machineStatus,
  machinesOfTab,
  machineZone,
  managedReason,
  minutesLeft,
  presenceHistoryLine,
  presenceLine,
  statusLabel,
  TAB_EMPTY,
  tabOfMachine,
  taskLine,
  whenText,
  zoneLabel,
} from '../machines/devicesModel'
