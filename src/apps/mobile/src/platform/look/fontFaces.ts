import Manrope_500Medium from '@expo-google-fonts/manrope/500Medium/Manrope_500Medium.ttf'
import Manrope_600SemiBold from '@expo-google-fonts/manrope/600SemiBold/Manrope_600SemiBold.ttf'
import Manrope_700Bold from '@expo-google-fonts/manrope/700Bold/Manrope_700Bold.ttf'
import Manrope_800ExtraBold from '@expo-google-fonts/manrope/800ExtraBold/Manrope_800ExtraBold.ttf'
import JetBrainsMono_400Regular from '../../../assets/fonts/JetBrainsMono_400Regular.ttf'
import JetBrainsMono_500Medium from '../../../assets/fonts/JetBrainsMono_500Medium.ttf'
import JetBrainsMono_700Bold from '../../../assets/fonts/JetBrainsMono_700Bold.ttf'

/** The font files of the app by face name. On the web each is the file's address. */
export const FONT_ASSETS = {
  Manrope_500Medium,
  Manrope_600SemiBold,
  Manrope_700Bold,
  Manrope_800ExtraBold,
  JetBrainsMono_400Regular,
  JetBrainsMono_500Medium,
  JetBrainsMono_700Bold,
} as const
