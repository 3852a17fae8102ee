/*
 * Walks assets through their life in the browser: one form registers two copies, then one of them
 * is lent, returned, looked up in its log, corrected and scrapped. Each step works on what the
 * step before left on the server, so the order is fixed and no part runs alone. PC-10 goes through
 * it all, while PC-09 stays as it was and serves the last check as the asset still listed.
 */
import { expect, test, type Page } from '@playwright/test'
import { newPerson, signIn } from './people'
import { card, confirm, dialog, field, save, sheet, today } from './screen'

const store = (page: Page) => dialog(page).getByRole('button', { name: '提交并保存' }).click()

test('assets are registered, lent, taken back and scrapped', async ({ page, request }) => {
  await signIn(page, await newPerson(request))
  // Also opened by its address.
  await page.goto('/assets/index')
  await page.getByLabel('新增').click()
  await save(page)
  await expect(page.getByText('资产名称不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入资产名称').fill('笔记本电脑')
  await page.getByPlaceholder('请输入金额').fill('5299')
  await page.getByLabel('今天', { exact: true }).click()
  await page.getByText('3年', { exact: true }).click()
  await page.getByLabel('选择残值率').click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByText('最大+1', { exact: true }).click()
  await expect(page.getByPlaceholder('请输入编号')).toHaveValue('1')
  await page.getByPlaceholder('请输入编号').fill('PC-09')
  await page.getByText('保存多个').click()
  await confirm(page)
  await expect(page.getByText('输入复制个数不是数字，或者不是1到1000之间的整数')).toBeVisible()
  await page.getByPlaceholder('请输入要复制的数量').fill('1')
  await confirm(page)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(card(page, '资产编码：PC-09')).toContainText('5,299.00元')

  // The number entered counts the extra copies: 1 gives PC-10 beside PC-09. A locator looks its
  // element up again at each use, so this one outlasts the reloads between the steps.
  const newest = card(page, '资产编码：PC-10')
  await newest.getByRole('button', { name: '领用' }).click()
  await dialog(page).getByLabel('今天', { exact: true }).click()
  await dialog(page).getByPlaceholder('请输入或选择领用人').fill('张三')
  await store(page)
  await expect(newest).toContainText('笔记本电脑（张三）')
  await newest.getByRole('button', { name: '归还' }).click()
  await dialog(page).getByLabel('今天', { exact: true }).click()
  await store(page)
  await expect(newest.getByRole('button', { name: '领用' })).toBeVisible()

  await newest.click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('领用明细').click()
  await expect(card(page, '归还人：张三')).toContainText(`1、${today()}（归还）`)
  await expect(card(page, '领用人：张三')).toContainText(`2、${today()}（领用）`)
  await page.goBack()

  await newest.click({ position: { x: 60, y: 20 } })
  await sheet(page).getByText('修改', { exact: true }).click()
  await expect(page.getByPlaceholder('请输入编号')).toHaveValue('PC-10')
  await field(page, '报废日期').click()
  await page.getByRole('button', { name: '确认' }).click()
  await save(page)
  await expect(newest).toContainText(`报废日期：${today()}`)

  // The sheet suggests what is in use.
  await page.getByLabel('查询').click()
  await sheet(page).getByRole('button', { name: '查询', exact: true }).click()
  // A count of zero also holds for a list with no rows yet, so PC-09 has to be seen as well before
  // the absence of PC-10 means anything.
  await expect(newest).toHaveCount(0)
  await expect(card(page, '资产编码：PC-09')).toBeVisible()
})
