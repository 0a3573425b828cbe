/*
 * Fetches a picture from a workspace's machine through the relay and gives it as a data address,
 * held by React Query under its node, workspace and path.
 */
import { dataAddress } from '@corvane/core/fileAddress'
import { fileDoor } from '@corvane/core/machines/workspaces'
import { peer } from '@corvane/core/peer'
import { Refusal } from '@corvane/core/refusal'
import { useQuery } from '@tanstack/react-query'
import { relayBase, relayToken } from '../data/relay'
import { imageMime, MAX_IMAGE_BYTES } from './fileModel'

/** Where a file lies. */
export interface FilePlace {
  node: string
  workspace: string
  path: string
}

async function readImage({ node, workspace, path }: FilePlace, signal: AbortSignal) {
  const machine = peer({
    base: relayBase(node),
    token: relayToken(),
    // The status becomes part of the code: an answer of 404 is refused as `http_404`.
    refused: (answer) => new Refusal(`http_${answer.status}`, answer),
  })
  const response = await machine.send('GET', fileDoor(workspace, path), { signal })
  const bytes = new Uint8Array(await response.arrayBuffer())
  // The size is known only once the whole body is here. A picture above the limit is therefore
  // loaded too, but not encoded.
  const uri = bytes.length > MAX_IMAGE_BYTES ? null : dataAddress(imageMime(path), bytes)
  return { size: bytes.length, uri }
}

/** The size of a picture, and its data address unless it is too big to show. */
export const useImage = (place: FilePlace) =>
  useQuery({
    queryKey: ['files-image', place.node, place.workspace, place.path],
    // The query's signal lets a request that is no longer wanted be cancelled.
    queryFn: ({ signal }) => readImage(place, signal),
    staleTime: 60_000,
    retry: false,
  })
