#include "game/scene/collision_mesh.h"

#include <cstring>
#include <limits>
#include <mutex>

#include "console/text.h"
#include "game/core/globals.h"
#include "game/core/vector_routines.h"
#include "game/render/render_object.h"

namespace tavrin {
namespace {

constexpr title::Float kEdgeTolerance{0x8202B0B0};

struct CollisionMeshRegistry {
  guest::CriticalSection lock;            // held while paths are tested, too
  Vector<WeakPtr<CollisionMesh>> meshes;  // +28
};
GUEST_SIZE(CollisionMeshRegistry, 44);
constexpr title::Global<CollisionMeshRegistry> kRegistry{0x82702FD0};

Float3 UnitNormal(Float3 normal) { return Normalized(normal, {0, 0, 1}); }

void PlaneFromNormalAndPoint(Plane* plane, Vector3 normal, Vector3 point) {
  plane->normal = UnitNormal(normal);
  plane->distance = -Dot(plane->normal, point);
}

// The normal points to the side from which the corners run anticlockwise.
void CollisionTriangleSet(CollisionTriangle* triangle, const Vector3& a, const Vector3& b,
                          const Vector3& c) {
  triangle->corners[0] = a;
  triangle->corners[1] = b;
  triangle->corners[2] = c;
  triangle->box = EmptyBox();
  for (const Vector3& corner : triangle->corners) triangle->box.Include(corner);
  const Float3 origin = a;
  PlaneFromNormalAndPoint(&triangle->plane,
                          UnitNormal(Cross(Float3(b) - origin, Float3(c) - origin)), a);
}

Vector3 TransformPoint(const Matrix& matrix, Float3 point) {
  const Float3 moved = Float3(matrix.row(0)) * point.x + Float3(matrix.row(1)) * point.y +
                       Float3(matrix.row(2)) * point.z + Float3(matrix.position());
  const float w = matrix.m[0][3] * point.x + matrix.m[1][3] * point.y + matrix.m[2][3] * point.z +
                  matrix.m[3][3];
  return moved * (1 / w);
}

void AddPart(CollisionMesh* mesh, const MeshPart& part) {
  const VertexStream positions = part.vertices.FindVectorStream(VertexUsage::kPosition);
  if (!positions) return;
  for (uint32_t i = 0; i + 3 <= part.indices.size(); i += 3) {
    Vector3 corners[3];
    bool exists = true;
    for (uint32_t j = 0; j < 3; ++j) {
      const uint32_t vertex = part.indices[i + j];
      exists = exists && vertex < part.vertices.count;
      if (exists) corners[j] = TransformPoint(part.transform, positions.At<Vector3>(vertex));
    }
    if (!exists) continue;
    CollisionTriangle triangle;
    CollisionTriangleSet(&triangle, corners[0], corners[1], corners[2]);
    for (const Vector3& corner : corners) mesh->bounds.Include(corner);
    mesh->index.Add(triangle.box, mesh->triangles.size());
    mesh->triangles.push_back(triangle);
  }
}

void CollisionMeshLoad(CollisionMesh* mesh) {
  if (!mesh->named) return;
  const char* const path = mesh->name();
  const char* const extension = path ? std::strrchr(path, '.') : nullptr;
  if (!extension) return;
  const auto is = [&](title::Text other) { return console::CompareNoCase(extension, other) == 0; };
  const RefPtr<RenderObject> model = new RenderObject;
  if (!model) return;
  if (is({0x8202BC60}))
    RenderObjectLoadTextFile(model.get(), path);
  else if (is({0x8202BC58}))
    RenderObjectLoadPlainFile(model.get(), path);
  else if (is({0x820292B0}))
    RenderObjectLoadVersionedFile(model.get(), path);
  else
    return;
  mesh->Build(model);
}

// Where a path goes through a plane. Just touching it doesn't count.
bool SegmentPlaneCrossing(const Plane& plane, const Vector3& start, const Vector3& end,
                          Vector3* point) {
  const float a = Dot(plane.normal, start) + plane.distance;
  const float b = Dot(plane.normal, end) + plane.distance;
  if (!((a > 0 && b < 0) || (a < 0 && b > 0))) return false;
  const Float3 from = start;
  *point = from + (Float3(end) - from) * (a / (a - b));
  return true;
}

bool SegmentTriangleHit(const CollisionTriangle& triangle, const Vector3& start, const Vector3& end,
                        Vector3* point, float tolerance) {
  if (!SegmentPlaneCrossing(triangle.plane, start, end, point)) return false;
  const auto& corners = triangle.corners;
  for (int i = 0; i < 3; ++i) {
    const Float3 a = corners[(i + 2) % 3], b = corners[i];
    const Float3 outward = UnitNormal(Cross(b - a, triangle.plane.normal));
    if (Dot(outward, *point) - (Dot(outward, b) + tolerance) > 0) return false;
  }
  return true;
}

}  // namespace

void CollisionMesh::Build(RefPtr<RenderObject> model) {
  triangles.clear();
  index.Clear();
  bounds = EmptyBox();
  if (!model) return;
  for (const Ptr<MeshPart>& part : model->parts) AddPart(this, *part);
  index.Build();
}

bool CollisionMesh::FindHit(const Vector3& start, const Vector3& end, CollisionHit* hit) const {
  if (!IsReady()) return false;
  BoundingBox box = EmptyBox();
  box.Include(start);
  box.Include(end);
  Vector<Ptr<BoxIndexEntry>> candidates;
  index.Query(box, &candidates);
  float nearest = std::numeric_limits<float>::infinity();
  for (const Ptr<BoxIndexEntry>& candidate : candidates) {
    const CollisionTriangle& triangle = triangles[candidate->id];
    Vector3 point;
    if (!SegmentTriangleHit(triangle, start, end, &point, kEdgeTolerance)) continue;
    const Float3 way = Float3(point) - Float3(start);
    const float distance = Dot(way, way);
    if (distance >= nearest) continue;
    nearest = distance;
    *hit = {point, triangle.plane.normal};
  }
  return nearest != std::numeric_limits<float>::infinity();
}

void ClearCollisionMeshRegistry() {
  std::scoped_lock guard(kRegistry->lock);
  kRegistry->meshes.clear();
}

void CollisionMesh::Register() {
  std::scoped_lock guard(kRegistry->lock);
  kRegistry->meshes.push_back(this);
}

bool CollideWithRegisteredMeshes(const Vector3& start, const Vector3& end, CollisionHit* hit) {
  std::scoped_lock guard(kRegistry->lock);
  auto& meshes = kRegistry->meshes;
  bool any = false;
  for (uint32_t i = 0; i < meshes.size();) {
    const RefPtr<CollisionMesh> mesh = meshes[i].Lock();
    if (mesh) {
      any |= mesh->FindHit(start, end, hit);
      ++i;
    } else {
      meshes.erase(meshes.begin() + i);
    }
  }
  return any;
}

GUEST_ALIAS(0x821EEA00, CollisionMeshConstruct, guest::Construct<CollisionMesh>);
GUEST_ALIAS(0x821EEB30, CollisionMeshDestruct, guest::Destruct<CollisionMesh>);
GUEST_ALIAS(0x821EEBB0, CollisionMeshDeletingDestruct, guest::Delete<CollisionMesh>);
GUEST_ALIAS(0x821EEB28, CollisionMeshDeletingDestructThunk, DeleteByName);
GUEST_ALIAS(0x821EEB10, CollisionMeshKind, GetKindOf<CollisionMesh>);
GUEST_ALIAS(0x821EEB18, CollisionMeshClassRecord, GetClassRecord<0x826A23D0>);
GUEST_FUNCTION(0x821EF008, CollisionMeshLoad);
GUEST_ALIAS(0x821EEC08, CollisionMeshBuild, CollisionMesh::Build);
GUEST_FUNCTION(0x821EDBF0, CollisionTriangleSet);
GUEST_FUNCTION(0x821EDA20, PlaneFromNormalAndPoint);
GUEST_ALIAS(0x821EE4E0, CollisionMeshSegmentHit, CollisionMesh::FindHit);
GUEST_FUNCTION(0x821EDD88, SegmentTriangleHit);
GUEST_FUNCTION(0x821EDAD0, SegmentPlaneCrossing);
GUEST_FUNCTION(0x821D63E8, ClearCollisionMeshRegistry);
GUEST_ALIAS(0x821D6628, RegisterCollisionMesh, CollisionMesh::Register);
GUEST_FUNCTION(0x821D5DF0, CollideWithRegisteredMeshes);
GUEST_TABLE(CollisionMesh, 0x8202BBA8, {kGetClassRecord, Fn<GetClassRecord<0x826A23D0>>},
            {kGetKind, Fn<GetKindOf<CollisionMesh>>}, {kCompleteLoad, Fn<CollisionMeshLoad>});

using MeshPointers = VectorRoutines<WeakPtr<CollisionMesh>>;
GUEST_ALIAS(0x821D5950, Allocate12ByteRecords, MeshPointers::Allocate);
GUEST_ALIAS(0x821D59C8, WeakPtrCopyForward, MeshPointers::CopyRange);
GUEST_ALIAS(0x821D5A28, WeakPtrCopyBackward, MeshPointers::CopyBackward);
GUEST_ALIAS(0x821D5A90, WeakPtrUninitCopy, MeshPointers::CopyNew);
GUEST_ALIAS(0x821D5D50, WeakPtrVectorErase, MeshPointers::EraseRange);
GUEST_ALIAS(0x821D5CE0, WeakPtrFillN, MeshPointers::FillN);
GUEST_ALIAS(0x821D5FF0, WeakPtrVectorInsertN, MeshPointers::InsertN);
GUEST_ALIAS(0x821D6470, WeakPtrVectorInsert, MeshPointers::Insert);
GUEST_ALIAS(0x821D6560, WeakPtrVectorPushBack, MeshPointers::PushBack);

RELEASE_AT_END(ResetGlobal(kRegistry));

}  // namespace tavrin
