import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { hideSplash } from '../../platform/look/splash'
import { useTheme } from '../../theme/useTheme'
import { firstScreenMounted } from '../firstFrame'
import { launchCubeSeen, markLaunchCubeSeen } from './launchFlag'

/** On a slow connection the app does not wait for its greeting any longer than this. */
const CUBE_LIMIT_MS = 1500

/** Takes over from the launch splash as soon as the app draws: with the cube, on the first launch of an install. */
export function LaunchPresentation() {
  const [greets, setGreets] = useState(() => !launchCubeSeen())
  useEffect(firstScreenMounted, [])
  useEffect(() => {
    if (greets) markLaunchCubeSeen()
    else hideSplash()
  }, [greets])
  return greets ? <Greeting setGreets={setGreets} /> : null
}

const loadCube = () => import('./CubeSplash')

/** Only the launch that shows the cube loads its code. Until that is there, a cover keeps the app from showing first. */
function Greeting({ setGreets }: { setGreets: (greets: boolean) => void }) {
  const { bg } = useTheme()
  const [cube, setCube] = useState<Awaited<ReturnType<typeof loadCube>> | null>(null)
  useEffect(() => {
    const giveUp = () => setGreets(false)
    const limit = setTimeout(giveUp, CUBE_LIMIT_MS)
    loadCube()
      .then(setCube, giveUp)
      .finally(() => clearTimeout(limit))
    return () => clearTimeout(limit)
  }, [setGreets])
  if (!cube) return <View style={{ position: 'absolute', inset: 0, zIndex: 200, backgroundColor: bg }} />
  return <cube.CubeSplash onFirstFrame={hideSplash} onDone={() => setGreets(false)} />
}
