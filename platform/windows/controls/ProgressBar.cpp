// Shows that something goes on: a block runs through the bar.
#include <algorithm>
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

constexpr UINT_PTR STEP_TIMER = 1;
constexpr UINT DEFAULT_PERIOD = 30;
constexpr int STEPS = 64, BLOCK_STEPS = 16;

class ProgressBar : public Control {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    bool TakesFocus() const override { return false; }

private:
    void Run(bool isRunning, UINT period);

    bool m_isRunning = false;
    int m_step = 0;
};

const RegisterControlClass g_class{PROGRESS_CLASS, ControlProcedure<ProgressBar>};

LRESULT ProgressBar::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == PBM_SETMARQUEE) return Run(wParam != 0, lParam ? static_cast<UINT>(lParam) : DEFAULT_PERIOD), TRUE;
    if (uMessage == WM_TIMER) {
        // The counter runs over 80 values, 0 to 79, so the block enters at the left edge and runs
        // out at the right one before it starts again.
        m_step = (m_step + 1) % (STEPS + BLOCK_STEPS);
        return Redraw(), 0;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

void ProgressBar::Run(bool isRunning, UINT period) {
    m_isRunning = isRunning;
    // At step 0 the block still lies wholly left of the track, so a restart begins with an empty
    // bar.
    m_step = 0;
    isRunning ? void(SetTimer(m_hwnd, STEP_TIMER, period, nullptr)) : void(KillTimer(m_hwnd, STEP_TIMER));
    Redraw();
}

void ProgressBar::Paint(const Painter& painter) {
    const RECT client = GetClient(), track = Shrunk(client, 1, 1);
    painter.Fill(client, look::DISABLED_FACE);
    painter.Frame(client, look::LIGHT_BORDER);
    if (!m_isRunning) return;
    const int width = track.right - track.left;
    // The block's ends may lie outside the track and are cut to it in the fill: with a width of
    // 128, step 8 gives -16 to 16 and paints 0 to 16, and step 72 gives 112 to 144 and paints 112
    // to 128.
    const int start = MulDiv(width, m_step - BLOCK_STEPS, STEPS), end = MulDiv(width, m_step, STEPS);
    painter.Fill({track.left + std::max(start, 0), track.top, track.left + std::min(end, width), track.bottom}, look::HIGHLIGHT);
}

}   // namespace

}   // namespace platform
