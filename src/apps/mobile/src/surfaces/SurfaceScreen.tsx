/*
 * Draws one surface by picking the route's id out of the person's whole list, so it shares that
 * list's cache and stored copy and sends no request of its own. An id that is not in the list and
 * a surface without bricks both end in the empty state, told apart by their words.
 */
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { EmptyState, Loaded } from '../controls/Loaded'
import { useT } from '../languages/useT'
import { useSession } from '../session/sessionStore'
import { useOwnSurfaces } from './queries'
import { SurfaceView } from './SurfaceView'

/** One installed surface. */
export function SurfaceScreen() {
  const t = useT()
  const { id } = useRouteParams('id')
  const own = useOwnSurfaces(useSession().isSignedIn)
  // Undefined while there is no list as well as for an id that is not in it; the title is an
  // ellipsis in both cases.
  const surface = own.data?.find((one) => one.id === id)
  return (
    <Screen title={surface ? surface.name : '…'}>
      <Screen.Scroll>
        <Loaded query={own} loading={null}>
          {() =>
            surface?.layout.length ? (
              <SurfaceView layout={surface.layout} />
            ) : (
              <EmptyState
                icon={surface?.icon || 'grid'}
                text={t(surface ? 'surface.empty' : 'surface.gone')}
              />
            )
          }
        </Loaded>
      </Screen.Scroll>
    </Screen>
  )
}
