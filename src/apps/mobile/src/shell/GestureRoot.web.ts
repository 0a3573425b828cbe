// The web build hears gestures wherever they are made, and starts without the code for them.
export { View as GestureRoot } from 'react-native'
