/*
 * Makes a blank combination record from the attribute values picked for a commodity, keyed by slot
 * number. Names come from the catalogue store; prices and stored ids start as null.
 */
import type { AssistCombine } from '@/api/catalogue'
import { unpinned } from '@/store/catalogue/lists'
import { useStuffStore } from '@/store/catalogue/stuff'
import type { StuffForm } from './stuffForm'

const slots = [1, 2, 3] as const

/** One of the things that a commodity comes in, by the value of each of its attributes. */
export function newCombination({ stuffId }: StuffForm, values: Readonly<Record<string, number>>): AssistCombine {
  const { getAssistLabel, currentCompanyId } = useStuffStore()
  // Goes by slot order, not by the order of picking. Labels 红, none and L give 红_L, because empty
  // ones are dropped before joining.
  const names = slots.map((slot) => getAssistLabel(values[slot]))
  return {
    stuffId: Number(stuffId) || null,
    companyId: currentCompanyId,
    assistCombineName: names.filter(Boolean).join('_'),
    dmAssistId1: values[1] ?? null,
    dmAssistId2: values[2] ?? null,
    dmAssistId3: values[3] ?? null,
    stuffJldw1Cgdj: null,
    stuffJldw1Xsdj: null,
    stuffJldw2Cgdj: null,
    stuffJldw2Xsdj: null,
    stuffJldw3Cgdj: null,
    stuffJldw3Xsdj: null,
    isAvailable: 1,
    orderby: unpinned,
    dmAssistCombineId: null,
    createTime: null,
    updateTime: null,
    updateUserId: null,
  }
}
