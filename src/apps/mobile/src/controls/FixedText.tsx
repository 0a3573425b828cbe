import { Text, type TextProps } from 'react-native'

/** A text whose size the control around it fixes: it does not grow with the system's font setting. */
export const FixedText = (props: TextProps) => <Text allowFontScaling={false} {...props} />
