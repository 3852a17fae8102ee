/*
 * Binds an assignment to the shared page; the cast gives up the page's own prop types, so Row and
 * Query are checked by this signature.
 */
import type { Component } from 'vue'
import { screenOf } from '@/components/records/recordScreens'
import type { Assignment, Managed } from './assignment'
import AssignmentPage from './AssignmentPage.vue'

export const assignmentScreen = <Row extends Managed, Query extends object>(assignment: Assignment<Row, Query>) =>
  screenOf(AssignmentPage as Component, { assignment })
