import { driver } from 'driver.js'
import 'driver.js/dist/driver.css'
import './agreementTour.css'

/** Points at the agreement row, which can be accepted there or right here. Returns how to end it. */
export function showAgreementTour(row: Element, accept: () => void) {
  const tour = driver({
    overlayOpacity: 0.7,
    overlayClickBehavior: 'none',
    showProgress: false,
    showButtons: ['next', 'close'],
    doneBtnText: '同意',
    stagePadding: 2,
    stageRadius: 8,
    popoverClass: 'agreement-tour',
    steps: [{ element: row, popover: { description: '请先勾选同意用户协议', side: 'bottom', align: 'center' } }],
    onNextClick: accept,
  })
  tour.drive()
  return () => tour.destroy()
}
