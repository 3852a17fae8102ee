/*
 * Checks that a step back closes the topmost layer first and leaves the page beneath as it was,
 * and that it changes the page only when nothing lies on top. The tests open drawers, pickers,
 * sheets and questions, go back one step at a time and look at what remains. Both end on the
 * dashboard, where they began, which shows that no layer or form has left a surplus step in the
 * history.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, dialog, field, save, sheet, today } from './screen'

/**
 * Only popups that are showing match, so the count tells how many lie open on top of each other.
 */
const picker = (page: Page) => page.locator('.van-popup--bottom:visible')

test('going back takes away what lies on top, one after the other, and leaves what is typed', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  await page.goto('/dashboard')
  await page.getByRole('banner').getByRole('button').first().click()
  const drawer = page.locator('.company-drawer')
  await expect(drawer).toBeVisible()
  await page.goBack()
  await expect(drawer).toBeHidden()
  await expect(page).toHaveURL('/dashboard')

  await page.goto('/shouldIncPay/inc/edit?type=create')
  await page.getByPlaceholder('请输入金额').fill('55')
  await field(page, '对方单位').click()
  await expect(picker(page)).toBeVisible()
  await page.goBack()
  await expect(picker(page)).toBeHidden()
  await expect(page.getByPlaceholder('请输入金额')).toHaveValue('55')
  // Nothing lies on top any more, so the same step now leaves the form.
  await page.goBack()
  await expect(page).toHaveURL('/dashboard')
})

test('a question is answered with no by going back, and what leads on leaves no step behind', async ({ page, request }) => {
  const person = await newPerson(request)
  const { companyId, ask } = person
  const invoice = { companyId, isOutput: 1, invoiceType: 2, invoiceDate: today(), invoiceRate: 0, invoiceRateAmounts: 0 }
  await ask('/api/invoice/create', { ...invoice, invoiceAmounts: 100, invoiceTotal: 100 })
  await signIn(page, person)
  await page.goto('/dashboard')
  await page.getByText('发票管理').click()

  await page.getByLabel('查询', { exact: true }).click()
  await sheet(page).getByLabel('发票类型').click()
  // The search sheet is one and the list of types above it the other; each step back takes one
  // away.
  await expect(picker(page)).toHaveCount(2)
  await page.goBack()
  await expect(picker(page)).toHaveCount(1)
  await page.goBack()
  await expect(picker(page)).toHaveCount(0)

  await card(page).click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('删除', { exact: true }).click()
  await expect(dialog(page)).toContainText('确定要删除当前记录？')
  await page.goBack()
  await expect(dialog(page)).toBeHidden()
  // The question is done with: another one can be asked.
  await card(page).click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('删除', { exact: true }).click()
  await expect(dialog(page)).toContainText('确定要删除当前记录？')
  await page.goBack()

  await card(page).click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('修改', { exact: true }).click()
  await page.getByPlaceholder('请输入发票含税总金额').fill('101')
  await save(page)
  await expect(page).toHaveURL('/invoice/index')
  await expect(card(page)).toContainText('101.00')
  // One step from the list reaches the dashboard, so the edit form visited in between is no longer
  // in the history.
  await page.goBack()
  await expect(page).toHaveURL('/dashboard')
})
