import * as Device from 'expo-device'

/** The device's model as its maker names it, else the name that its owner gave it, or null. */
export const deviceModel = (): string | null => Device.modelName ?? Device.deviceName
/** The name that its owner gave the device, else its model, or null. */
export const deviceName = (): string | null => Device.deviceName || Device.modelName
export const osVersion = (): string | null => Device.osVersion
/** False in an emulator. */
export const isRealDevice = (): boolean => Device.isDevice
