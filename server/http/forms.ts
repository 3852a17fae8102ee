import { parse } from 'node:querystring'
import type { FastifyBodyParser, FastifyInstance } from 'fastify'
import { refuse } from './refusal'

/** Far more than any screen sends. To take more of them apart would hold up everybody, so they are counted first. */
const mostFields = 10_000

function needFew(text: string, separator: string) {
  let at = -1
  for (let found = 0; found < mostFields; found++) if ((at = text.indexOf(separator, at + 1)) < 0) return
  refuse('一次提交的内容太多了')
}

export function parseForm(text: string) {
  needFew(text, '&')
  return parse(text, '&', '=', { maxKeys: 0 })
}

/** Also one that doesn't end: to look for the end of it from each of its quotes would take minutes. */
const texts = /"(?:[^"\\]|\\.)*"?/g

export const needFewItems = (json: string) => needFew(json.replace(texts, ''), ',')

export function parseJson(app: FastifyInstance): FastifyBodyParser<string> {
  const parse = app.getDefaultJsonParser('error', 'error')
  return (request, json, done) => {
    needFewItems(json)
    return parse(request, json, done)
  }
}
