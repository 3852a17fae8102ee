/*
 * Maps the names of the partner screens to functions that load them on demand, so no screen is
 * fetched before it is needed.
 */
import type { Screens } from '@/app/areaTable'

/**
 * Adding and editing share a loader, as do the two assignment screens; the module is loaded once.
 */
const assignment = () => import('./assign')
const linkmanForms = () => import('./contacts/linkmanForms')
const partnerForm = () => import('./PartnerForm.vue')
const contactForm = () => import('./contacts/ContactForm.vue')

export const partnerScreens = {
  PartnerIndex: () => import('./PartnerIndex.vue'),
  PartnerAdd: partnerForm,
  PartnerEdit: partnerForm,
  PartnerLb: () => import('./PartnerLb.vue'),
  // The module holds two screens under named exports, so one has to be picked after loading.
  PartnerDistribute: async () => (await assignment()).PartnerDistribute,
  PartnerUnDistribute: async () => (await assignment()).PartnerUnDistribute,
  PartnerManageConfig: () => import('./PartnerManageConfig.vue'),
  PartnerContactMain: () => import('./contacts/PartnerContactMain.vue'),
  PartnerContactAdd: contactForm,
  PartnerContactEdit: contactForm,
  PartnerLinkmanMain: () => import('./contacts/PartnerLinkmanMain.vue'),
  PartnerLinkmanAdd: async () => (await linkmanForms()).PartnerLinkmanAdd,
  PartnerLinkmanEdit: async () => (await linkmanForms()).PartnerLinkmanEdit,
} satisfies Screens
