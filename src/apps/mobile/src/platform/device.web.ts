const agent = () => navigator.userAgent

/** A browser gives no model: its own name stands in. */
export const deviceModel = (): string | null =>
  /Edg\//.test(agent())
    ? 'Edge'
    : /Firefox\//.test(agent())
      ? 'Firefox'
      : /Chrome\//.test(agent())
        ? 'Chrome'
        : /Safari\//.test(agent())
          ? 'Safari'
          : null
export const deviceName = deviceModel
export const osVersion = (): string | null => null
export const isRealDevice = (): boolean => true
