import { lazy, Suspense } from 'react'
import { useFilming } from './film'

// Only who films needs the camera's library.
const FilmingScreen = lazy(() =>
  import('./FilmingScreen').then((module) => ({ default: module.FilmingScreen })),
)

/** Lies over the app while somebody waits for a video from `film`. */
export function FilmingOverlay() {
  const filming = useFilming()
  return (
    filming && (
      <Suspense fallback={null}>
        <FilmingScreen filming={filming} />
      </Suspense>
    )
  )
}
