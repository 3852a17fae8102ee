/*
 * Runs the sheet of approval templates and the form that names a new one. The list lives in the
 * store and is loaded again after a save or a removal, while the flags for what is open belong to
 * this visit. Choosing a template or saving one also reloads the record on the page.
 */
import { computed, ref } from 'vue'
import { removeShenpiTplList, saveShenpiTplList, selectShenpiTplList } from '@/api/approvals'
import { useForm } from '@/components/forms/useForm'
import type { NamedTemplate } from '@/store/approvals'
import { forGood, useAction } from '@/store/kit/action'
import type { Approved } from './approved'
import { useNamed, type useChain } from './chain'

/** Chains of approvers that are kept under a name: looked through, chosen, or made of the chain that there is. */
export function useTemplates(approved: Approved, { sendTick }: ReturnType<typeof useChain>) {
  const { companyId, store, record, reload, choosingTitle, closesEmptied } = approved
  const { run } = useAction()
  const named = useNamed(approved)

  const shown = ref(false)
  const mode = ref<'get' | 'select'>('get')
  const naming = ref(false)
  /** Saved again, the chain replaces what this visit has saved before. */
  let tplId: number | undefined

  // A failure here stays silent, as nobody has asked for the list yet; open() loads it again and
  // shows a refusal.
  if (!store.templateList.length) store.templateListLoad().catch(() => {})

  const name = useForm({
    blank: () => ({ title: '' }),
    async save({ title }) {
      try {
        // Ticks are held locally, so the mark on the last step must be sent first for the saved
        // template to include it.
        await sendTick()
        return await saveShenpiTplList({ companyId, shenpiId: record.value!.shenpiId!, title, tplId })
      } catch (error) {
        // Closes the naming dialog, then passes the error on so that the form still treats the
        // save as failed.
        naming.value = false
        throw error
      }
    },
    done: '模板保存成功',
    failed: '保存失败',
    saved({ data }) {
      // The id that comes back goes with the next save, which then replaces this template instead
      // of adding another.
      tplId = data
      name.reset()
      return Promise.all([store.templateListLoad(), reload()])
    },
  })

  return {
    shown,
    mode,
    naming,
    name,
    list: computed(() => store.templateList),
    title: computed(() => (mode.value === 'get' ? '查看审批模板' : choosingTitle)),

    async open(purpose: 'get' | 'select') {
      mode.value = purpose
      // The sheet opens only after the list has loaded.
      await run({ work: () => store.templateListLoad(), refusalsShown: true, then: () => (shown.value = true) })
    },

    choose: ({ tplId }: NamedTemplate) =>
      run({
        // Names the record, with 0 for shenpiId, and not the approval it may already have. This
        // tplId is the chosen template's and hides the one from the last save.
        work: () => selectShenpiTplList({ ...named.record(), shenpiId: 0, tplId }),
        done: '选取成功',
        failed: '选取失败',
        then() {
          shown.value = false
          return reload()
        },
      }),

    remove: ({ tplId, title }: NamedTemplate) =>
      run({
        ask: forGood(`确定要删除 ${title} 吗？`),
        work: () => removeShenpiTplList({ companyId, tplId }),
        done: '删除成功',
        failed: '删除失败',
        async then() {
          // The fresh list decides: the sheet closes when it is empty and the kind of record has
          // closesEmptied set.
          const left = await store.templateListLoad()
          if (!left.length && closesEmptied) shown.value = false
        },
      }),
  }
}

export type Templates = ReturnType<typeof useTemplates>
