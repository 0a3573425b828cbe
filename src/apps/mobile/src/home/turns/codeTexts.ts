/*
 * Maps the codes of failed answers and of routing notes to the keys of their translated texts.
 */
import type { StringKey } from '../../languages/useT'

/**
 * A Map finds only the codes listed. With a plain object, a code such as 'constructor' would hit
 * an inherited property and give something that is not a text key.
 */
const table = (keys: Record<string, StringKey>) => new Map(Object.entries(keys))

export const ERROR_TEXTS = table({
  phone_model_unavailable: 'chat.phoneUnavailable',
  local_generation_failed: 'chat.localFailed',
  connection_lost: 'chat.connectionLost',
  machine_generation_failed: 'chat.machineFailed',
  machine_offline: 'chat.machineOffline',
  machine_asleep: 'chat.machineAsleep',
  machine_none: 'chat.machineNone',
  machine_is_work: 'chat.machineIsWork',
  machine_no_workspace: 'chat.machineNoWorkspace',
  machine_ambiguous_workspace: 'chat.machineAmbiguous',
  machine_model_unavailable: 'chat.machineUnavailable',
  images_not_on_phone: 'chat.imagesNotOnPhone',
  images_not_on_machine: 'chat.imagesNotOnMachine',
})

export const ROUTE_TEXTS = table({
  auto_machine_asleep: 'chat.autoMachineAsleep',
  auto_machine_offline: 'chat.autoMachineOffline',
  cloud_down_phone_answered: 'chat.cloudDownPhone',
  cloud_down_get_model: 'chat.cloudDownGetModel',
})
