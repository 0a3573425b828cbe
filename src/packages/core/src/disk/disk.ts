/*
 * Lists, uploads, deletes and restores the files of a disk service, and builds the address for
 * downloading one. Each request makes its own peer from the caller's options, so the calls share
 * no state; the download address is plain text and sends nothing.
 */
import { baseOf, encoded } from '../http'
import { peer } from '../peer'
import { Refusal } from '../refusal'
import { type ServiceOptions, serviceOf } from '../serviceOptions'

// Corvane Disk is the service's store of the files that a person has uploaded.

const disk = (options?: ServiceOptions) =>
  peer({
    ...serviceOf(options),
    unreachable: () => new Error('Corvane Disk is unreachable — check the API base in Settings'),
    // An empty message falls back to the status too, as in "Corvane Disk 404 Not Found".
    refused: (answer) =>
      new Refusal(answer.said || `Corvane Disk ${answer.status} ${answer.statusText}`, answer),
  })

const item = (id: string) => encoded`/api/disk/${id}`

export const listDiskItems = (options?: ServiceOptions) => disk(options).json('GET', '/api/disk')

/**
 * The body is the bare file, so its name has to travel in the query.
 */
export const uploadDiskItem = (file: Blob & { name: string }, options?: ServiceOptions) =>
  disk(options).json('POST', encoded`/api/disk?name=${file.name}`, {
    raw: file,
    headers: { 'content-type': file.type || 'application/octet-stream' },
  })

export const trashDiskItem = (id: string, options?: ServiceOptions) => disk(options).tell('DELETE', item(id))

export const restoreDiskItem = (id: string, options?: ServiceOptions) =>
  disk(options).json('POST', `${item(id)}/restore`)

/** Where an item is downloaded. */
export const diskItemUrl = (id: string, { base = '' }: ServiceOptions = {}): string => baseOf(base) + item(id)
