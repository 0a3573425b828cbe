import { lazy, Suspense } from 'react'
import { loadFilmingScreen } from './film'
import { useFilming } from './filming'

const FilmingScreen = lazy(async () => ({ default: (await loadFilmingScreen()).FilmingScreen }))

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
