import { readFile } from 'node:fs/promises'
import { readPicture } from './picture'

const file = await readFile(process.argv[2])
const isPdf = file.toString('latin1', 0, 5) === '%PDF-'
const found = isPdf ? await (await import('./pdf')).readPdf(file) : await readPicture(file)
process.stdout.write(JSON.stringify(found ?? null))
