import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'
import type { TestProject } from 'vitest/node'
import { plantDemo } from '../db/demo'
import { openDatabase } from '../db/open'

declare module 'vitest' {
  interface ProvidedContext {
    /** A folder with a finished database to copy, or the name of one on the server. */
    template: string
  }
}

const url = process.env.DATABASE_URL

/** Makes the tables and the demonstration company once; every test file works on a copy. */
export default async function setup(project: TestProject) {
  const folder = mkdtempSync(join(tmpdir(), 'books-'))
  const dataDir = join(folder, 'data')
  const template = url ? `books_template_${process.pid}` : dataDir
  if (url) await command(`create database ${template}`)
  const { db, tidy, close } = await openDatabase({ databaseUrl: url && databaseAddress(template), dataDir })
  await plantDemo(db)
  await tidy()
  await close()
  project.provide('template', template)
  return async () => {
    rmSync(folder, { recursive: true, force: true })
    if (url) await command(`drop database ${template}`)
  }
}

export function databaseAddress(name: string) {
  const address = new URL(url!)
  address.pathname = name
  return address.href
}

export async function command(sql: string) {
  const client = new pg.Client({ connectionString: url })
  await client.connect()
  await client.query(sql).finally(() => client.end())
}

export const copyFolder = (from: string, to: string) => cpSync(from, to, { recursive: true })
