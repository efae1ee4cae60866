#include <Eigen/Dense>

#include "geometry/Mat.h"

namespace MAT {
namespace {
using EigenT = Eigen::Matrix<double, Eigen::Dynamic, Eigen::Dynamic, Eigen::RowMajor>;
EigenT ToEigen(const MatrixC& m) {
  EigenT out(m.GetRows(), m.GetCols());
  for (int r = 0; r < m.GetRows(); ++r)
    for (int c = 0; c < m.GetCols(); ++c) out(r, c) = m(r, c);
  return out;
}
template <class F>
MatrixC Fill(int rows, int cols, F value) {
  MatrixC m(rows, cols);
  for (int r = 0; r < rows; ++r)
    for (int c = 0; c < cols; ++c) m(r, c) = value(r, c);
  return m;
}
MatrixC Undefined(int rows, int cols) {
  return Fill(rows, cols, [](int, int) { return GMP::NaN(); });
}
bool SameSize(const MatrixC& a, const MatrixC& b) {
  return QTN_ASSERT(a.GetRows() == b.GetRows() && a.GetCols() == b.GetCols());
}
}

MatrixC::MatrixC(int rows, int cols)
    : m_rows(std::max(0, rows)), m_cols(std::max(0, cols)), m_values(size_t(m_rows) * m_cols) {}
double& MatrixC::operator()(int r, int c) { return m_values.at(size_t(r) * m_cols + c); }
double MatrixC::operator()(int r, int c) const { return m_values.at(size_t(r) * m_cols + c); }
int MatrixC::GetRows() const { return m_rows; }
int MatrixC::GetCols() const { return m_cols; }

MatrixC MatrixC::Transpose() const {
  return Fill(m_cols, m_rows, [&](int r, int c) { return (*this)(c, r); });
}
MatrixC MatrixC::Inverse() const {
  if (m_rows != m_cols || !std::all_of(m_values.begin(), m_values.end(), [](double v) { return std::isfinite(v); }))
    return Undefined(m_rows, m_cols);
  const Eigen::FullPivLU<EigenT> lu(ToEigen(*this));
  if (!lu.isInvertible()) return Undefined(m_rows, m_cols);
  const EigenT inverse = lu.inverse();
  return Fill(m_rows, m_cols, [&](int r, int c) { return inverse(r, c); });
}
MatrixC MatrixC::operator*(const MatrixC& o) const {
  if (!QTN_ASSERT(m_cols == o.m_rows)) return Undefined(m_rows, o.m_cols);
  return Fill(m_rows, o.m_cols, [&](int r, int c) {
    double sum = 0;
    for (int k = 0; k < m_cols; ++k) sum += (*this)(r, k) * o(k, c);
    return sum;
  });
}
MatrixC MatrixC::operator-(const MatrixC& o) const {
  if (!SameSize(*this, o)) return Undefined(m_rows, m_cols);
  return Fill(m_rows, m_cols, [&](int r, int c) { return (*this)(r, c) - o(r, c); });
}
MatrixC MatrixC::operator+(const MatrixC& o) const {
  if (!SameSize(*this, o)) return Undefined(m_rows, m_cols);
  return Fill(m_rows, m_cols, [&](int r, int c) { return (*this)(r, c) + o(r, c); });
}
MatrixC MatrixC::operator/(double d) const {
  return Fill(m_rows, m_cols, [&](int r, int c) { return (*this)(r, c) / d; });
}

bool MatrixC::CalcEigenvalueSym(MatrixC& vectors, MatrixC& values) const {
  const int n = m_rows;
  const bool usable =
      n > 0 && n == m_cols && std::all_of(m_values.begin(), m_values.end(), [](double v) { return std::isfinite(v); });
  const Eigen::SelfAdjointEigenSolver<EigenT> solver(usable ? ToEigen(*this) : EigenT(EigenT::Identity(1, 1)));
  if (!usable || solver.info() != Eigen::Success) {
    vectors = Undefined(n, n);
    values = Undefined(n, 1);
    return false;
  }
  const EigenT& found = solver.eigenvectors();
  vectors = Fill(n, n, [&](int r, int c) {
    Eigen::Index largest;
    found.col(c).cwiseAbs().maxCoeff(&largest);
    return found(r, c) * (found(largest, c) < 0 ? -1 : 1);
  });
  values = Fill(n, 1, [&](int r, int) { return solver.eigenvalues()(r); });
  return true;
}
}
