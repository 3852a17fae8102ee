import { readFile } from 'node:fs/promises'
import { Worker } from 'node:worker_threads'
import { readPicture } from './picture'

const [, , path, maxMemory] = process.argv

// A small file can unpack to gigabytes outside the engine's heap, which alone has a limit, and only another thread can look meanwhile.
const watch = `setInterval(() => process.memoryUsage.rss() > ${Number(maxMemory)} && process.kill(process.pid, 'SIGKILL'), 20)`
new Worker(watch, { eval: true }).unref()

const file = await readFile(path)
const isPdf = file.toString('latin1', 0, 5) === '%PDF-'
const found = isPdf ? await (await import('./pdf')).readPdf(file) : await readPicture(file)
process.stdout.write(JSON.stringify(found ?? null))
