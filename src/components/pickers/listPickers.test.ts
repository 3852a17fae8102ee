/*
 * Mounts the pickers in the real document, with only the network call replaced, and checks what
 * they show and which events they send to their owner. Requests are answered from `server`, which
 * a test may fill or change halfway, and each test begins with a fresh store and an empty
 * `server`. `picker` plays the owner: it logs the events and hands every new value back as a prop.
 * The other helpers search the whole document for what is visible, so a test has to open a list
 * before it can read or tap its rows.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { request, type Answer, type RequestRecord } from '@/api/request'
import { useCompanyStore } from '@/store/masterData/company'
import { useUserStore } from '@/store/session/user'
import MyListPicker from './MyListPicker.vue'
import MyListPickerSearch from './MyListPickerSearch.vue'
import MyListQueryPicker from './MyListQueryPicker.vue'
import MyPageListPicker from './MyPageListPicker.vue'

// Vitest hoists this call above the imports, so the components get the mock too. The rest of the
// module stays real.
vi.mock('@/api/request', async (original) => ({ ...(await original<object>()), request: vi.fn() }))

// The helpers search the whole document, so a picker left over from one test would be found by the
// next.
enableAutoUnmount(afterEach)

/**
 * `_search` joins key and label, as in "dc,大成", so a keyword can hit either. `more` adds members
 * or overrides these.
 */
const option = (_key: string, _label: string, more = {}) => ({ _key, _label, _search: `${_key},${_label}`, ...more })
/**
 * Only the first row has a `_show`, which lists draw in place of the label. The key in capitals is
 * there for the keyword test.
 */
const rows = [option('dc', '大成', { _show: '大成 - 张三' }), option('xc', '小成'), option('BF', '北方')]

/**
 * Keyed by the last two parts of the path: "/api/partner/create" is answered by
 * `server['partner/create']`.
 */
let server: Record<string, unknown>

beforeEach(() => {
  // A new store forgets the lists that an earlier test has read. It has to be active before the
  // user is set, or the user would go into the old one.
  setActivePinia(createPinia())
  useUserStore().currentCompany = { companyId: 3, isAdmin: false, permissions: ['9023'] }
  server = {}
  // The reset also empties the recorded calls, which some tests count. It removes the
  // implementation too, so that is given anew each time.
  vi.mocked(request)
    .mockReset()
    .mockImplementation(async ({ url }: RequestRecord) => {
      // Looked up at the time of the call, so a changed answer holds from the next request on. A
      // path without an entry still succeeds, with undefined as its data.
      const data = server[url.split('/').slice(-2).join('/')]
      // An Error stored as the answer makes the request fail.
      if (data instanceof Error) throw data
      return { code: 200, msg: '', data } as Answer<never>
    })
})

/** A picker whose owner keeps its value, with all that it reports. */
function picker(component: Component, props: object, slots = {}) {
  const events: unknown[][] = []
  // The update has a listener of its own below, which also keeps the value.
  const names = (component as unknown as { emits: string[] }).emits.filter((name) => name !== 'update:modelValue')
  // Vue takes listeners as props: "fieldClick" is heard through "onFieldClick" and logged as
  // ['fieldClick', ...args].
  const listeners = Object.fromEntries(
    names.map((name) => [`on${name[0].toUpperCase()}${name.slice(1)}`, (...args: unknown[]) => events.push([name, ...args])]),
  )
  // Given props come after `columns`, so a test can replace the rows. Without `attachTo` the field
  // would not be in the document that the helpers search.
  const wrapper = mount(component as typeof MyListPicker, {
    props: {
      columns: rows,
      ...props,
      ...listeners,
      'onUpdate:modelValue': (value: unknown) => {
        events.push(['update', value])
        // Does what v-model does for an owner. Without it the field and the ticks would stay at
        // the old value.
        void wrapper.setProps({ modelValue: value } as never)
      },
    } as never,
    slots,
    attachTo: document.body,
  })
  return {
    wrapper,
    // Empties the log as it reads it, so each call tells only what came since the last one.
    reported: () => events.splice(0),
    shown: () => wrapper.get('input').element.value,
    open: () => wrapper.get('.van-field').trigger('click'),
  }
}

/**
 * A closed popup may stay in the document under "display: none"; whatever is inside one doesn't
 * count as shown.
 */
const all = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter((element) => !element.closest('[style*="display: none"]'))
const listed = () => all('[role=option]').map(({ textContent }) => textContent)
const ticked = () => all('[role=option][aria-selected=true]').map(({ textContent }) => textContent)
const isOpen = () => all('.van-popup--bottom, .van-dialog').length > 0

/**
 * An aria-label goes before the text, and the whole of it must match. The first match is clicked,
 * so a narrower selector is needed where two visible buttons read the same.
 */
async function tap(text: string, selector = '[role=option], button, [role=img]') {
  all(selector)
    .find((element) => (element.getAttribute('aria-label') ?? element.textContent) === text)!
    .click()
  await flushPromises()
}

/**
 * Fills the first input of an open dialog, be it a search or a name. Setting the value alone tells
 * Vue nothing; the event does.
 */
async function type(text: string) {
  const input = all('[role=dialog] input')[0] as HTMLInputElement
  input.value = text
  input.dispatchEvent(new Event('input'))
  await flushPromises()
}

describe('one record of master data', () => {
  test('the tapped record itself, and nothing when it is the value already', async () => {
    const { reported, open, shown } = picker(MyListPickerSearch, { modelValue: rows[1] })
    await open()
    expect([listed(), ticked()]).toEqual([['大成 - 张三', '小成', '北方'], ['小成']])
    await tap('小成')
    // Tapping the value that is held already closes the list without an update or a change.
    expect([reported(), isOpen()]).toEqual([[['fieldClick']], false])
    await open()
    await tap('大成 - 张三')
    // The list drew "大成 - 张三", but the field shows the label alone. The update comes before the
    // change.
    expect([reported(), shown()]).toEqual([[['fieldClick'], ['update', rows[0]], ['change', rows[0]]], '大成'])
  })

  test('stopped ones are offered only where they are asked about, as what is barred can be chosen only there', async () => {
    const stopped = [option('tc', '停产', { isAvalible: 0 }), option('bj', '不归我管', { isBarred: true })]
    const { wrapper, open, reported } = picker(MyListPickerSearch, { columns: stopped, modelValue: stopped[0] })
    await open()
    // A stopped row stays hidden even though it is the present value.
    expect(listed()).toEqual(['不归我管'])
    await tap('不归我管')
    // A barred row is listed, but a tap on it reports nothing and leaves the list open.
    expect([reported(), isOpen()]).toEqual([[['fieldClick']], true])
    await wrapper.setProps({ withStopped: true } as never)
    expect(listed()).toEqual(['停产', '不归我管'])
    await tap('不归我管')
    expect(reported()).toContainEqual(['change', stopped[1]])
  })

  test('a member of the old value goes with the next one', async () => {
    const { reported, open } = picker(MyListPickerSearch, {
      modelValue: { ...rows[1], balanceProjectJe: '12' },
      additionFields: 'balanceProjectJe',
    })
    await open()
    await tap('北方')
    // Only the update carries the old "12"; the change hands on the row as it was listed.
    expect(reported()).toEqual([['fieldClick'], ['update', { ...rows[2], balanceProjectJe: '12' }], ['change', rows[2]]])
  })

  test('a keyword is found, blanks and capitals or not, in what is searched and in what is shown', async () => {
    const { wrapper, open, reported } = picker(MyListPickerSearch, { search: '小成' })
    await open()
    // A `search` that is there from the start doesn't narrow the list; only a later change of it
    // does, as the end of this test shows.
    expect(listed()).toHaveLength(3)
    // Blanks part a keyword into words that must all be found, in whichever text: for "张 DC" the
    // first is in `_show`, the second in `_search`.
    for (const [word, found] of [
      ['张三', ['大成 - 张三']],
      [' bf ', ['北方']],
      ['张 DC', ['大成 - 张三']],
      ['c', ['大成 - 张三', '小成']],
    ] as const) {
      await type(word)
      expect(listed()).toEqual(found)
    }
    await tap('关闭')
    await open()
    // The two rows are those of "c", the last word typed: closing keeps the keyword.
    expect([listed().length, reported()]).toEqual([2, [['fieldClick'], ['cancelClick'], ['fieldClick']]])
    await wrapper.setProps({ search: ' 北方 ' } as never)
    expect(listed()).toEqual(['北方'])
  })

  test('a list that can’t be read says so, and is read again when it is opened', async () => {
    server['dm/getPartnersByCompanyId'] = new Error('no answer')
    const { open } = picker(MyListPickerSearch, { columns: 'dmPartners' })
    await flushPromises()
    await open()
    await flushPromises()
    expect(all('.no-choice').map(({ textContent }) => textContent)).toEqual(['没有读到内容，请重新打开'])
    await tap('关闭')
    // This answer is an object by id where other tests give an array; both are read.
    server['dm/getPartnersByCompanyId'] = { 1: { dmPartnerId: 1, partnerName: '大成' } }
    await open()
    await flushPromises()
    expect(listed()).toEqual(['大成'])
  })

  const partners = (...names: string[]) => names.map((partnerName, at) => ({ dmPartnerId: at + 1, partnerName }))

  test('what a colleague has added is found without being told of it', async () => {
    server['dm/getPartnersByCompanyId'] = partners('大成')
    const { open } = picker(MyListPickerSearch, { columns: 'dmPartners' })
    await flushPromises()
    await open()
    server['dm/getPartnersByCompanyId'] = partners('大成', '新来')
    await type('大')
    expect(listed()).toEqual(['大成'])
    await type('新')
    expect(listed()).toEqual(['新来'])
    await type('没有')
    await type('没有的')
    // The first list and the one that brought 新来 are two requests, so the two keywords without a
    // match may cost one more at most.
    expect([all('.no-choice')[0].textContent, vi.mocked(request).mock.calls.length]).toEqual(['没有可选的内容', 3])
  })

  test('the icons clear, delete and edit, also where the row opens nothing', async () => {
    const { wrapper, reported, open } = picker(MyListPickerSearch, { modelValue: rows[0], disabled: true, clearable: true })
    await open()
    await tap('清除')
    // A disabled row doesn't even report the click, while its icon still empties the value.
    expect([reported(), isOpen()]).toEqual([[['update', {}], ['change', {}], ['clear']], false])
    // The value is given again because clearing left an empty record, and an empty field is
    // deleted without a question.
    await wrapper.setProps({
      modelValue: rows[0],
      disabled: false,
      showEdit: true,
      deletable: true,
      deleteAlertShow: true,
      label: '对方单位',
    } as never)
    await open()
    expect(isOpen()).toBe(false)
    await tap('删除')
    expect([all('.van-dialog__header')[0].textContent, reported()]).toEqual(['确定要删除对方单位吗？', []])
    await tap('确认')
    await tap('修改')
    // Deleting reports no update: the owner decides what goes. Editing opens the list that the row
    // itself no longer opens.
    expect([reported(), isOpen()]).toEqual([[['deleteClick'], ['editClick']], true])
  })

  test.each([
    ['对方单位', {}, true],
    ['归属项目', {}, false],
    ['对方单位', { showAdd: false }, false],
    ['交易账户', {}, false],
    ['交易账户', { isCustomRight: true }, true],
  ])('%s with %j: can add %s', async (label, props, can) => {
    const { open } = picker(MyListPickerSearch, { label, ...props })
    await open()
    expect(all(`[aria-label="添加${label}"]`).length > 0).toBe(can)
  })
})

test('a line that parts the types of claims is none of them; a partner may be called so', async () => {
  server['baoxiao/get-bx-types'] = ['差旅报销单', 'line', '采购报销单'].map((dmName, at) => ({ dmId: at + 1, dmName }))
  server['dm/getPartnersByCompanyId'] = [{ dmPartnerId: 1, partnerName: 'line' }]
  const offered = async (columns: string) => {
    const { open, wrapper } = picker(MyListPickerSearch, { columns })
    await flushPromises()
    await open()
    const texts = listed()
    // Without this the rows of the first list would be counted with those of the second.
    wrapper.unmount()
    return texts
  }
  expect([await offered('dmBaoxiaodanTypeNames'), await offered('dmPartners')]).toEqual([['差旅报销单', '采购报销单'], ['line']])
})

describe('adding a record on the spot', () => {
  const partner = (dmPartnerId: number, partnerName: string) => ({ dmPartnerId, partnerName })

  // Stops with a valid name typed but not saved, after checking that an empty one is refused. The
  // old value lets a test see whether it was replaced.
  async function add(name: string) {
    server['dm/getPartnersByCompanyId'] = [partner(1, '大成')]
    const given = picker(MyListPickerSearch, { label: '对方单位', columns: 'dmPartners', modelValue: { _label: '旧' } })
    await flushPromises()
    await given.open()
    await tap('添加对方单位')
    await tap('确认')
    expect(all('.van-field__error-message').map(({ textContent }) => textContent)).toEqual(['名称不能为空'])
    await type(name)
    return given
  }

  const sent = () =>
    vi
      .mocked(request)
      .mock.calls.filter(([{ url }]) => url === '/api/partner/create')
      .map(([{ data }]) => data)

  test('of two with one name the new one is chosen', async () => {
    const { reported } = await add('大成')
    await tap('确认')
    expect(all('.van-dialog__message').map(({ textContent }) => textContent)).toEqual(['已有“大成”，确定要再添加一个同名的吗？'])
    // Set before the confirmation, since the list is read again after the save. The name can't
    // tell the two apart, only the id.
    server['dm/getPartnersByCompanyId'] = [partner(1, '大成'), partner(2, '大成')]
    // The dialog with the name is still open and has a 确认 of its own.
    await tap('确认', '.van-dialog:last-of-type .van-dialog__confirm')
    await vi.waitFor(() => expect(reported().at(-1)).toEqual(['update', expect.objectContaining({ dmPartnerId: 2 })]))
    expect(sent()).toEqual([expect.objectContaining({ companyId: 3, partnerName: '大成', partnerLxr: '', partnerTel: '', isFromCrm: 1 })])
    await vi.waitFor(() => expect(isOpen()).toBe(false))
  })

  test('a list that cannot be read again leaves the value, and is read by the next picker', async () => {
    const { reported } = await add('小成')
    // Drops what opening the list has reported, so that the check below sees only what follows the
    // save.
    reported()
    server['dm/getPartnersByCompanyId'] = new Error('no answer')
    await tap('确认')
    await vi.waitFor(() => expect(all('.van-toast__text')[0]?.textContent).toBe('添加成功'))
    // The record was saved but can't be found without the list, so no value is reported. The
    // emptied store makes the next picker read it.
    expect([reported(), useCompanyStore().dmPartners.size]).toEqual([[], 0])
  })

  test('the same record again, after a save without an answer, is told to be the same', async () => {
    const { open } = await add('小成')
    server['partner/create'] = new Error('')
    await tap('确认')
    await vi.waitFor(() => expect(isOpen()).toBe(true))
    server['partner/create'] = undefined
    await tap('确认', '.van-dialog__confirm')
    await open()
    await tap('添加对方单位')
    await type('小成')
    await tap('确认')
    await vi.waitFor(() => expect(sent()).toHaveLength(2))
    const [first, second] = sent() as { requestKey: string }[]
    // An unanswered save may have been booked all the same; the repeated key marks both requests
    // as one record.
    expect(second.requestKey).toBe(first.requestKey)
  })
})

describe('keys', () => {
  test('a number and its digits are one key; a second tap takes the choice back', async () => {
    const { reported, open, shown } = picker(MyPageListPicker, {
      modelValue: 5,
      columns: [option('5', '现金'), { ...option('6', '转账'), disabled: 1 }],
    })
    await open()
    expect([shown(), ticked()]).toEqual(['现金', ['现金']])
    await tap('转账')
    await tap('现金')
    // The first tap turns the number 5 into the row's key '5' and closes the list. The second
    // gives '' and leaves it open, and its change still names the tapped row. 转账 is disabled and
    // reports nothing.
    expect([reported(), isOpen()]).toEqual([
      [
        ['update', '5'],
        ['change', '5', option('5', '现金')],
      ],
      false,
    ])
    await open()
    await tap('现金')
    expect([reported(), isOpen()]).toEqual([
      [
        ['update', ''],
        ['change', '', option('5', '现金')],
      ],
      true,
    ])
  })

  test('several, as many as allowed and in the order of the taps, once they are confirmed', async () => {
    const { reported, open, shown } = picker(MyPageListPicker, { modelValue: ['BF'], multiple: true, max: 2, mapping: { zz: '其他' } })
    await open()
    // With two allowed and 北方 ticked, 小成 fills the second place and 大成 is refused. Untaking 北方
    // makes room, so the last tap gets 大成 in.
    for (const text of ['小成', '大成', '北方', '大成']) await tap(text)
    await tap('关闭')
    expect(reported()).toEqual([])
    await open()
    // Closing has thrown the taps away, so the same ones can be repeated from the same start.
    expect(ticked()).toEqual(['北方'])
    for (const text of ['小成', '大成', '北方', '大成']) await tap(text)
    await tap('确定')
    expect([reported(), shown()]).toEqual([
      [
        ['update', ['xc', 'dc']],
        ['change', ['xc', 'dc'], undefined],
      ],
      '小成,大成',
    ])
  })

  test('rows are drawn as they are scrolled to, and from the top for another keyword', async () => {
    const { open } = picker(MyPageListPicker, { columns: Array.from({ length: 45 }, (_, index) => option(`a${index}`, `货${index}`)) })
    await open()
    const drawn = [listed().length]
    for (let scrolls = 0; scrolls < 2; scrolls++) {
      all('[role=listbox]')[0].dispatchEvent(new Event('scroll'))
      await flushPromises()
      drawn.push(listed().length)
    }
    await type('a')
    // All 45 keys contain "a", so the 20 come from starting over, not from fewer matches.
    expect([drawn, listed().length]).toEqual([[20, 40, 45], 20])
  })
})

describe('several records', () => {
  test('ticks start from the value, and only 确定 changes it', async () => {
    const { reported, open, shown } = picker(MyListPicker, { modelValue: [rows[0]], isMultiSelect: true })
    await open()
    await tap('大成 - 张三')
    await tap('取消')
    await open()
    // The tap had taken the tick off; cancelling brings it back from the value.
    expect([ticked(), reported()]).toEqual([['大成 - 张三'], [['fieldClick'], ['cancelClick'], ['fieldClick']]])
    await tap('北方')
    await tap('确定')
    expect([reported(), shown()]).toEqual([[['update', [rows[0], rows[2]]]], '大成,北方'])
  })

  test('确定 without a tap keeps the one record', async () => {
    const { reported, open } = picker(MyListPicker, { modelValue: rows[1] })
    await open()
    await tap('确定')
    // Unlike the searching picker, this one reports an update even when nothing has changed.
    expect(reported()).toEqual([['fieldClick'], ['update', rows[1]]])
  })
})

test('a list that its owner pages hears of searches and of the wish for more', async () => {
  const goods = [{ goodsId: 4, goodsName: '纸杯', firstSpell: 'zb' }]
  const { reported, open, shown } = picker(MyListQueryPicker, { columns: () => ({ data: goods }), finished: false })
  await open()
  await tap('搜索')
  await type('zb')
  expect(listed()).toEqual(['纸杯'])
  await tap('搜索')
  await tap('加载更多')
  await tap('纸杯')
  // The goods come without label or key: these are made from name and id, and `_search` from
  // spelling and name.
  const chosen = { ...goods[0], _label: '纸杯', _key: 4, _search: 'zb,纸杯' }
  // Typing alone asks the owner for nothing; each tap on 搜索 does, with undefined while no keyword
  // was typed.
  expect([reported(), shown()]).toEqual([
    [['fieldClick'], ['onSearchChange', undefined], ['onSearchChange', 'zb'], ['loadMoreClick'], ['update', chosen], ['change', chosen]],
    '纸杯',
  ])
})
