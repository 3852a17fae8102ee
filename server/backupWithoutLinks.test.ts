/*
 * Makes two backups while hard and symbolic links are refused, then restores by the name "last".
 * It thereby takes the ways around links: files are copied, and "last" is a plain file that holds
 * the name of the newest backup.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { backUp } from './backup'
import { restore } from './restore'
import { newPlace, startTestDatabase } from './testing'

/** As on USB disks. */
vi.mock('node:fs/promises', async (original) => {
  const refuse = () => Promise.reject(new Error('not permitted'))
  // The other functions stay real, so the backup still writes to the disk.
  return { ...(await original<object>()), link: refuse, symlink: refuse }
})

it('makes one backup after the other, and goes back to the last one, on a disk without links', async () => {
  const { dataDir, databaseUrl, close } = await startTestDatabase()
  const backupDir = mkdtempSync(join(tmpdir(), 'books-backup-'))
  const receipt = join('files', '7', 'receipt.png')
  mkdirSync(join(dataDir, 'files', '7'), { recursive: true })
  // Different contents tell the backups apart: "first" after restoring would mean that "last"
  // wasn't moved on.
  for (const content of ['first', 'second']) {
    writeFileSync(join(dataDir, receipt), content)
    await backUp({ dataDir, databaseUrl, backupDir })
  }
  await close()

  const { clear, ...place } = await newPlace()
  await restore({ ...place, backupDir }, 'last')
  expect(readFileSync(join(place.dataDir, receipt), 'utf8')).toBe('second')
  await clear()
  rmSync(backupDir, { recursive: true })
})
